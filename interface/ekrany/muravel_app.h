// Everything in the window: the screen of the state's phase, what lies over it, and the keys that
// work everywhere but in the editor.
#pragma once
#include <QWidget>

#include "interface/ekrany/nakladki.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/zycie.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class PasekAwaryjny;
class Powloka;
class Przenikanie;
class TloOkna;

class MuravelApp : public QWidget {
 public:
  struct Czesci {  // from the folders above this one
    std::function<QWidget*(StanAplikacji&, const ProjektOtwarty&)> edytor;
    Nakladki nakladki;
  };

  // Fills the widget `okno`. At first only the background is there.
  MuravelApp(Czesci czesci, QWidget& okno);

  void zacznij();                             // when the core is there
  void zacznijOdBledu(const QString& tekst);  // when it can't be had

  StanAplikacji& stan() { return stan_; }
  void pokazBlad(const BladDoPokazania& blad);  // of something that nobody else tells about

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override;

 private:
  void uloz();
  void powitaj();
  void poPowitaniu();
  void pokazujFazy();
  void odswiez();
  QWidget* ekran();
  bool klawisz(const QKeyEvent& klawisz);
  void skrotyRazWZyciu();
  void otworzOczekujacy();

  Czesci czesci_;
  StanAplikacji stan_;
  TloOkna* tlo_;
  PasekAwaryjny* pasek_;
  Przenikanie* calosc_;         // the frame with its screen, or the editor
  Powloka* powloka_ = nullptr;  // null: the editor or the welcome is there
  bool powitanie_ = false;      // it lasts, in place of every screen
  std::pair<std::size_t, QString> pokazany_{std::variant_npos, {}};
  NakladkaProgramu nakladka_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
