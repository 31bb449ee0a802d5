// Picture and timeline on the left, and the transcript that unfolds beside them from its button.
#pragma once
#include "interface/edytor/tekst_panel.h"
#include "interface/kontrolki/szklo.h"

namespace muravel::interfejs {

class RzadMontazu : public QWidget {
 public:
  RzadMontazu(ModelEdytora& model, Tryb tryb, QWidget* lewa);

  TekstPanel& tekst() { return *panel_; }
  int miejsceGuzika() const { return wiszacy_->sizeHint().width() + 8; }  // from the right edge

 protected:
  void resizeEvent(QResizeEvent*) override { uloz(); }

 private:
  void odswiez();
  void uloz();

  ModelEdytora& model_;
  QWidget* lewa_;
  Szklo* wiszacy_;  // the button over the left part
  Szklo* tafla_;
  TekstPanel* panel_;
  Ruch miejsce_{0, [this] { uloz(); }};
  Ruch rozwiniecie_{0, [this] { uloz(); }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
