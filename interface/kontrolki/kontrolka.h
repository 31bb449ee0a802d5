// The ground of every control: pointer, keys, focus, tooltip, and what screen readers are told.
//
// A control is described by one record (its `Opis`), like the callback that it calls. `ustaw` gives
// it a new one at any time and redraws only what looks different; a control without a callback is
// disabled. Sizes come from the description: controls only need a place.
#pragma once
#include <QAccessible>
#include <QPointer>
#include <QWidget>
#include <functional>
#include <optional>

#include "interface/malarze/barwy.h"
#include "interface/podstawy/ruch.h"

namespace muravel::interfejs {

// Calls what a description holds, if anything: a copy, since the call may change the description or
// end its control.
template <class... A>
void zawolaj(std::function<void(A...)> co, std::type_identity_t<A>... z) {
  if (co) co(std::forward<A>(z)...);
}

class Kontrolka : public QWidget {
 public:
  using QWidget::QWidget;

  bool podKursorem() const { return podKursorem_; }
  bool wcisnieta() const { return wcisnieta_; }
  // The keyboard is here and came by keys, so it must be seen.
  bool widacFokus() const { return widacFokus_; }

  virtual void kliknij() {}  // what a click, Space and Enter do

  virtual QAccessible::Role rola() const { return QAccessible::Button; }
  virtual bool zaznaczona() const { return false; }
  virtual bool zaznaczalna() const { return false; }

  // For controls with a value that can be moved.
  struct Zakres {
    double wartosc = 0, od = 0, dokad = 1, krok = 0;
  };
  virtual std::optional<Zakres> zakres() const { return {}; }
  virtual void ustawWartosc(double) {}

 protected:
  void aktywna(bool tak);  // can be pressed; otherwise it neither reacts nor takes the focus
  virtual void stanSieZmienil() { update(); }  // hovered, pressed, focus
  // How long new looks take to come. Those that nobody sees yet are there at once.
  std::chrono::milliseconds czasZmiany(std::chrono::milliseconds widocznej) const {
    return isVisible() ? widocznej : std::chrono::milliseconds(0);
  }

  bool event(QEvent* zdarzenie) override;
  void enterEvent(QEnterEvent* zdarzenie) override;
  void leaveEvent(QEvent* zdarzenie) override;
  void mousePressEvent(QMouseEvent* zdarzenie) override;
  void mouseMoveEvent(QMouseEvent* zdarzenie) override;
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override;
  void keyPressEvent(QKeyEvent* zdarzenie) override;
  void keyReleaseEvent(QKeyEvent* zdarzenie) override;
  void focusInEvent(QFocusEvent* zdarzenie) override;
  void focusOutEvent(QFocusEvent* zdarzenie) override;
  void changeEvent(QEvent* zdarzenie) override;

 private:
  void ustawWcisniecie(bool tak);

  bool przyciskana_ = false;  // enabled or not, it is something to press
  bool podKursorem_ = false, wcisnieta_ = false, widacFokus_ = false;
};

// Who had the keyboard before something opened over the window, to give it back.
class PoprzedniFokus {
 public:
  explicit PoprzedniFokus(const QWidget& okno);
  void oddaj() const;

 private:
  QPointer<QWidget> kto_;
  bool widoczny_ = false;
};

// For the event filter of the application: focus that Qt moves by itself shows only to those who
// use the keyboard.
void zapamietajWejscie(const QEvent& zdarzenie);

// A colour that moves to where it is sent.
class PlynnaBarwa {
 public:
  PlynnaBarwa(QColor kolor, std::function<void()> zmiana)
      : od_(kolor), do_(kolor), ruch_(1, std::move(zmiana)) {}

  void idz(QColor cel, std::chrono::milliseconds czas, QEasingCurve krzywa = QEasingCurve::Linear) {
    if (cel == do_) return;
    od_ = kolor();
    do_ = cel;
    ruch_.ustaw(0);
    ruch_.idz(1, czas, std::move(krzywa));
  }
  void ustaw(QColor cel) {
    od_ = do_ = cel;
    ruch_.ustaw(1);
  }
  QColor kolor() const { return mieszanka(od_, do_, ruch_.wartosc()); }
  QColor cel() const { return do_; }

 private:
  QColor od_, do_;
  Ruch ruch_;
};

}  // namespace muravel::interfejs
