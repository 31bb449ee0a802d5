// What the editor says over the timeline: what is missing, what is being worked out.
#pragma once
#include <QWidget>

#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

// The timeline with everything that can lie over it.
class ObszarOsi : public QWidget {
 public:
  ObszarOsi(ModelEdytora& model, Tryb tryb, QWidget* tresc, std::function<void()> wskazZrodlo);

  // Why the recording can't be played, if so; an empty reason: its file is missing.
  void ustawBrakZrodla(const std::optional<std::string>& powod);
  // The same place for anything else that there is to say of recordings that are away.
  void ustawBrak(const QString& tekst);
  bool widacBrak() const { return brak_ && !brak_->isHidden(); }

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  class Zaslona;
  QWidget* oMowie();
  QWidget* brakZrodla();
  QWidget* oSkrocie();
  void pokazSpor();
  void uloz();

  ModelEdytora& model_;
  const std::function<void()> wskazZrodlo_;
  QWidget* tresc_;
  QWidget *mowa_ = nullptr, *brak_ = nullptr, *spor_ = nullptr, *skrot_ = nullptr;
  int sporow_ = 0;  // that were told
  Minutnik koniecSporu_{[this] { spor_->hide(); }};
  class Napis* powod_ = nullptr;
  Zaslona* zaslona_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
