// What the work is at, how far it has come, and how long it still takes.
#pragma once
#include <QWidget>

#include "interface/podstawy/ruch.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class FalaZnak;
class Napis;
class PasekPostepu;
class StanAplikacji;

// Follows the state while that is in FazaPraca; afterwards it stands still.
class EkranPostepu : public QWidget {
 public:
  explicit EkranPostepu(StanAplikacji& stan);

 protected:
  void showEvent(QShowEvent* zdarzenie) override;
  void hideEvent(QHideEvent* zdarzenie) override;

 private:
  void odswiez();
  void klatka(double sekundy);

  StanAplikacji& stan_;
  FalaZnak* fala_;
  Napis* etap_;
  PasekPostepu* pasek_;
  Napis *procent_, *zostalo_;
  double sekundy_ = 0;
  NaKlatke klatki_{[this](double s) { klatka(s); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
