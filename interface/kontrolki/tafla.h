// The floating panel of windows and questions, over the dimmed screen.
#pragma once
#include <QWidget>
#include <functional>

#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/zapamietane.h"

namespace muravel::interfejs {

class Przewijane;

// Covers its parent. The keyboard stays inside; Esc and a click beside the panel call `zamknij`,
// which has to take the panel away. The content keeps its size hint, and scrolls where the window
// is too low for it.
class Tafla : public QWidget {
 public:
  Tafla(QWidget* tresc, std::function<void()> zamknij, QMargins margines, QWidget* rodzic);

  QRect panel() const { return panel_; }

 protected:
  bool event(QEvent* zdarzenie) override;
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override;
  bool focusNextPrevChild(bool nastepny) override;
  void showEvent(QShowEvent* zdarzenie) override;
  void hideEvent(QHideEvent* zdarzenie) override;
  void mousePressEvent(QMouseEvent* zdarzenie) override;
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override;
  void wheelEvent(QWheelEvent* zdarzenie) override;
  void keyPressEvent(QKeyEvent* zdarzenie) override;
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void uloz();

  Przewijane* tresc_;
  std::function<void()> zamknij_;
  QMargins margines_;
  QRect panel_;
  Zapamietane<QRect> obraz_;  // of the panel: dimming, shadow and blur around it
  bool nacisnietoObok_ = false;
  PoprzedniFokus poprzedni_;
};

// What lies below a layer of its parent, blurred: the ground of a panel on that layer. Slow; keep
// the result.
void malujRozmyteSpod(QPainter& p, const QWidget& warstwa, const QRect& panel, double promien);

// Title and close button.
QWidget* naglowekOkna(const QString& tytul, std::function<void()> zamknij);

}  // namespace muravel::interfejs
