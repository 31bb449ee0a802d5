// A second press counts only for what the first one was for. Whoever clicks twice means what was
// there at first, and not the row, panel or screen that has come under the pointer meanwhile.
#pragma once
#include <QPoint>
#include <QPointer>
#include <QWidget>

namespace muravel::interfejs {

// For the event filter of the application.
class Klikniecia {
 public:
  // The press, or what follows from one, is for something that has gone.
  bool spoznione(QWidget& widok, const QEvent& zdarzenie);

 private:
  bool nacisniete(QWidget& widok, const QMouseEvent& zdarzenie);

  QPointer<QWidget> naCzym_;  // the first press
  QPoint gdzie_;              // on the screen
  Qt::MouseButton guzik_ = Qt::NoButton;
  double kiedy_ = -1e9;
  double zmianaPod_ = -1e9;  // when something else came to that place
  bool spozniony_ = false;   // until the button is let go
};

}  // namespace muravel::interfejs
