/*
 * Tells screen readers what a Kontrolka is and lets them work it. Qt asks the installed factory
 * about an object, and for a Kontrolka it gets an adapter that reads role, state and value from
 * the control at the time of each query. Presses and new values go back through kliknij and
 * ustawWartosc, the same virtual methods that the control itself offers.
 */
#include "interface/kontrolki/dostepnosc.h"

#include <QAccessibleWidget>

#include "interface/kontrolki/kontrolka.h"

namespace muravel::interfejs {
namespace {

class OpisKontrolki : public QAccessibleWidget, public QAccessibleValueInterface {
 public:
  explicit OpisKontrolki(Kontrolka& kontrolka)
      : QAccessibleWidget(&kontrolka), kontrolka_(kontrolka) {}

  QAccessible::Role role() const override { return kontrolka_.rola(); }

  QAccessible::State state() const override {
    QAccessible::State stan = QAccessibleWidget::state();
    stan.pressed = kontrolka_.wcisnieta();
    if (kontrolka_.zaznaczalna()) {
      stan.checkable = true;
      stan.checked = kontrolka_.zaznaczona();
    }
    return stan;
  }

  // The value interface is offered only while the control has a range; the value getters below
  // dereference zakres() without asking again and rely on this.
  void* interface_cast(QAccessible::InterfaceType typ) override {
    if (typ == QAccessible::ValueInterface)
      return kontrolka_.zakres() ? static_cast<QAccessibleValueInterface*>(this) : nullptr;
    return QAccessibleWidget::interface_cast(typ);
  }

  QStringList actionNames() const override {
    // A slider-like control is moved and not pressed, and a disabled one can't be pressed, so
    // neither lists the press action.
    if (!kontrolka_.isEnabled() || kontrolka_.zakres()) return QAccessibleWidget::actionNames();
    return QStringList(pressAction()) + QAccessibleWidget::actionNames();
  }
  void doAction(const QString& czynnosc) override {
    if (czynnosc == pressAction())
      kontrolka_.kliknij();
    else
      QAccessibleWidget::doAction(czynnosc);
  }

  QVariant currentValue() const override { return kontrolka_.zakres()->wartosc; }
  QVariant minimumValue() const override { return kontrolka_.zakres()->od; }
  QVariant maximumValue() const override { return kontrolka_.zakres()->dokad; }
  QVariant minimumStepSize() const override { return kontrolka_.zakres()->krok; }
  void setCurrentValue(const QVariant& wartosc) override {
    kontrolka_.ustawWartosc(wartosc.toDouble());
  }

 private:
  Kontrolka& kontrolka_;
};

// The class name is ignored, as the cast finds every subclass of Kontrolka. Null tells Qt that
// this factory has no answer, so that it looks elsewhere.
QAccessibleInterface* opisz(const QString&, QObject* obiekt) {
  auto* kontrolka = dynamic_cast<Kontrolka*>(obiekt);
  return kontrolka ? new OpisKontrolki(*kontrolka) : nullptr;
}

}  // namespace

void zainstalujDostepnosc() { QAccessible::installFactory(opisz); }

}  // namespace muravel::interfejs
