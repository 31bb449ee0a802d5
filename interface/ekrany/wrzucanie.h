#pragma once
#include <QCoroTask>

#include "interface/kontrolki/wybor.h"
#include "interface/podstawy/zycie.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class MurvButton;
class Przenikanie;
class Rozwijane;

// Takes recordings that are dropped on it, or asks for them when it is clicked; then shows which
// ones wait, and how they will be cut.
class PoleWrzucania : public Kontrolka {
 public:
  explicit PoleWrzucania(StanAplikacji& stan);

  void kliknij() override;

 protected:
  void dragEnterEvent(QDragEnterEvent* zdarzenie) override;
  void dragLeaveEvent(QDragLeaveEvent* zdarzenie) override;
  void dropEvent(QDropEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void odswiez();
  QCoro::Task<> wybierz();

  StanAplikacji& stan_;
  Przenikanie* srodek_;  // the wave mark, or what waits
  std::optional<std::pair<std::vector<std::string>, std::optional<Tryb>>> pokazane_;
  SegmentSkina<Tryb>* tryb_;
  Napis* opisTrybu_;
  MurvButton* dalej_;
  Rozwijane* miejsceDalej_;
  Zapamietane<std::pair<QColor, bool>> obraz_;  // tint, and whether the focus shows
  bool pyta_ = false;                           // the file picker is open
  Ruch odcien_{0, [this] { update(); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
