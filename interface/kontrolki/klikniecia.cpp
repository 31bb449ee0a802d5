#include "interface/kontrolki/klikniecia.h"

#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>

#include "interface/kontrolki/kontrolka.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

bool Klikniecia::spoznione(QWidget& widok, const QEvent& zdarzenie) {
  switch (zdarzenie.type()) {
    case QEvent::Show:
    case QEvent::Move:  // a screen that has faded in
      // What a control shows of itself under the pointer isn't something else.
      if (!widok.testAttribute(Qt::WA_TransparentForMouseEvents) && widok.isVisible() &&
          !dynamic_cast<Kontrolka*>(widok.parentWidget()) &&
          widok.rect().contains(widok.mapFromGlobal(gdzie_)))
        zmianaPod_ = teraz();
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      // Qt hands what nobody took to the parents, no longer as spontaneous.
      if (zdarzenie.spontaneous())
        spozniony_ = nacisniete(widok, static_cast<const QMouseEvent&>(zdarzenie));
      return spozniony_;
    case QEvent::MouseMove:
      return spozniony_;
    case QEvent::MouseButtonRelease:
      return std::exchange(spozniony_, false);
    default:
      return false;
  }
}

bool Klikniecia::nacisniete(QWidget& widok, const QMouseEvent& zdarzenie) {
  const QStyleHints& zwyczaje = *QGuiApplication::styleHints();
  const QPoint gdzie = zdarzenie.globalPosition().toPoint();
  const double chwila = teraz(), razem = zwyczaje.mouseDoubleClickInterval() / 1000.0;
  const bool powtorzone =
      zdarzenie.button() == guzik_ &&
      (gdzie - gdzie_).manhattanLength() <= zwyczaje.mouseDoubleClickDistance() &&
      (zdarzenie.type() == QEvent::MouseButtonDblClick ||
       chwila - std::max(kiedy_, zmianaPod_) < razem);
  if (powtorzone && &widok != naCzym_) return true;
  kiedy_ = chwila;  // not of a late one: whoever goes on clicking would never be heard
  naCzym_ = &widok;
  gdzie_ = gdzie;
  guzik_ = zdarzenie.button();
  return false;
}

}  // namespace muravel::interfejs
