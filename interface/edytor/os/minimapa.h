// The strip under the timeline that always shows the whole edit. Its window is dragged; a press
// elsewhere moves the playhead.
#pragma once
#include <QWidget>

#include "interface/edytor/malarze/minimapa.h"
#include "interface/model/pauza.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class Minimapa : public QWidget {
 public:
  Minimapa(ModelEdytora& model, Tryb tryb);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;
  void mousePressEvent(QMouseEvent* zdarzenie) override;
  void mouseMoveEvent(QMouseEvent* zdarzenie) override;
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override;
  void hideEvent(QHideEvent* zdarzenie) override;

 private:
  double czas(double x) const;
  void przewin(double czas);
  void pusc();

  ModelEdytora& model_;
  MalarzMinimapy malarz_;
  // What the pointer moves: the window, held so many seconds from its left edge; or the playhead.
  std::optional<double> chwyt_;
  std::optional<Pauza> pauza_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
