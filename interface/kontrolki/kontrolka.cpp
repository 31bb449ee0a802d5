/*
 * Turns mouse and key events into the hovered, pressed and focused state of a control, and into
 * calls of kliknij. Changes of that state end in stanSieZmienil, which subclasses override to
 * redraw or animate. Whether focus is drawn depends on myszaOstatnia, one flag for the whole
 * program that zapamietajWejscie must keep current before the widgets get their events.
 */
#include "interface/kontrolki/kontrolka.h"

#include <QFocusEvent>
#include <QKeyEvent>
#include <QMouseEvent>

namespace muravel::interfejs {
namespace {
bool myszaOstatnia = true;  // the user's last deed; at first nobody has used the keys
}

void zapamietajWejscie(const QEvent& zdarzenie) {
  if (zdarzenie.type() == QEvent::MouseButtonPress) myszaOstatnia = true;
  if (zdarzenie.type() == QEvent::KeyPress) myszaOstatnia = false;
}

PoprzedniFokus::PoprzedniFokus(const QWidget& okno) : kto_(okno.window()->focusWidget()) {
  const auto* kontrolka = dynamic_cast<Kontrolka*>(kto_.data());
  widoczny_ = kontrolka && kontrolka->widacFokus();
}

void PoprzedniFokus::oddaj() const {
  // The reason carries the visibility: focusInEvent can show the focus for a Tab reason, but not
  // for the other one. If the widget has died meanwhile, kto_ is null and nothing happens.
  if (kto_) kto_->setFocus(widoczny_ ? Qt::TabFocusReason : Qt::OtherFocusReason);
}

void Kontrolka::aktywna(bool tak) {
  // The first call goes through even when the enabled state already fits, since the cursor and
  // focus policy aren't set yet. Later calls stop here unless the state changes.
  if (std::exchange(przyciskana_, true) && tak == isEnabled()) return;
  setEnabled(tak);
  setCursor(tak ? Qt::PointingHandCursor : Qt::ArrowCursor);
  if (focusPolicy() == Qt::NoFocus) setFocusPolicy(Qt::TabFocus);
}

// A disabled button isn't the row below it. The wheel is for what scrolls there.
bool Kontrolka::event(QEvent* zdarzenie) {
  switch (zdarzenie->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
      if (przyciskana_ && !isEnabled()) return true;
      break;
    default:
      break;
  }
  return QWidget::event(zdarzenie);
}

void Kontrolka::ustawWcisniecie(bool tak) {
  if (std::exchange(wcisnieta_, tak) != tak) stanSieZmienil();
}

void Kontrolka::enterEvent(QEnterEvent*) {
  podKursorem_ = true;
  stanSieZmienil();
}

void Kontrolka::leaveEvent(QEvent*) {
  podKursorem_ = false;
  stanSieZmienil();
}

void Kontrolka::mousePressEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() == Qt::LeftButton) ustawWcisniecie(true);
}

void Kontrolka::mouseMoveEvent(QMouseEvent* zdarzenie) {
  // Leaving the control with the button held drops the press for good: coming back doesn't restore
  // it, and the release then does nothing.
  if (zdarzenie->buttons() & Qt::LeftButton && !rect().contains(zdarzenie->position().toPoint()))
    ustawWcisniecie(false);
}

void Kontrolka::mouseReleaseEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() != Qt::LeftButton || !wcisnieta_) return;
  ustawWcisniecie(false);
  kliknij();  // may delete this control
}

void Kontrolka::keyPressEvent(QKeyEvent* zdarzenie) {
  const int klawisz = zdarzenie->key();
  // The keypad's Enter carries KeypadModifier and must still count; with other modifiers the key
  // is left to the parents as a possible shortcut.
  if (zdarzenie->modifiers() & ~Qt::KeypadModifier) return QWidget::keyPressEvent(zdarzenie);
  if (klawisz == Qt::Key_Space) {
    // Space shows the press and clicks on release, like the mouse, while Enter clicks at once.
    // Repeats from a held key are ignored, or one press would click many times.
    if (!zdarzenie->isAutoRepeat()) ustawWcisniecie(true);
  } else if (klawisz == Qt::Key_Return || klawisz == Qt::Key_Enter) {
    if (!zdarzenie->isAutoRepeat()) kliknij();
  } else {
    QWidget::keyPressEvent(zdarzenie);
  }
}

void Kontrolka::keyReleaseEvent(QKeyEvent* zdarzenie) {
  if (zdarzenie->key() != Qt::Key_Space) return QWidget::keyReleaseEvent(zdarzenie);
  if (zdarzenie->isAutoRepeat() || !wcisnieta_) return;
  ustawWcisniecie(false);
  kliknij();
}

void Kontrolka::focusInEvent(QFocusEvent* zdarzenie) {
  const Qt::FocusReason powod = zdarzenie->reason();
  const bool klawiszami = powod == Qt::TabFocusReason || powod == Qt::BacktabFocusReason ||
                          powod == Qt::ShortcutFocusReason;
  // When the window becomes active again, the focus looks as it did before; focusOutEvent keeps
  // the flag for that case.
  widacFokus_ =
      (klawiszami && !myszaOstatnia) || (powod == Qt::ActiveWindowFocusReason && widacFokus_);
  stanSieZmienil();
}

void Kontrolka::focusOutEvent(QFocusEvent* zdarzenie) {
  if (zdarzenie->reason() != Qt::ActiveWindowFocusReason) widacFokus_ = false;
  // A Space held while the focus leaves must not click later: its release finds no press.
  wcisnieta_ = false;
  stanSieZmienil();
}

void Kontrolka::changeEvent(QEvent* zdarzenie) {
  if (zdarzenie->type() == QEvent::EnabledChange) {
    wcisnieta_ = false;
    stanSieZmienil();
  }
  QWidget::changeEvent(zdarzenie);
}

}  // namespace muravel::interfejs
