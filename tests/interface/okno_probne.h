// A window for tests of widgets: what the user sees, presses and types.
#pragma once
#include <gtest/gtest.h>

#include <QApplication>
#include <QTest>

#include "interface/kontrolki/motyw.h"
#include "interface/kontrolki/szklo.h"

namespace muravel::interfejs {

class OknoProbne : public TloOkna {
 public:
  explicit OknoProbne(QSize rozmiar = {1280, 720}) : TloOkna(Barwy::niebieski) {
    [[maybe_unused]] static const bool motyw =
        (zalozMotyw(*static_cast<QApplication*>(QApplication::instance())), true);
    ustawPodwojne(1);  // ms: whoever tests presses the next thing at once
    resize(rozmiar);
    show();
    activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(this));
  }

  // Presses that come together within this time are a double click.
  static void ustawPodwojne(int ms) { QApplication::setDoubleClickInterval(ms); }

  void wypelnij(QWidget* czym) {
    czym->setParent(this);
    czym->setGeometry(rect());
    czym->show();
  }

  // What a screen reader calls by that name, and the user can see.
  QWidget* znajdz(const QString& nazwa) const {
    for (QWidget* widok : findChildren<QWidget*>())
      if (widok->accessibleName() == nazwa && widok->isVisible()) return widok;
    return nullptr;
  }
  bool widac(const QString& nazwa) const { return znajdz(nazwa) != nullptr; }

  void kliknij(const QString& nazwa) { kliknij(nazwa, {}); }
  void kliknij(const QString& nazwa, QPoint gdzie) {
    QWidget* const widok = znajdz(nazwa);
    ASSERT_TRUE(widok) << nazwa.toStdString();
    QTest::mouseClick(widok, Qt::LeftButton, {}, gdzie);
  }
  void pisz(const QString& tekst) {
    for (const QChar litera : tekst) {
      QKeyEvent nacisniecie(QEvent::KeyPress, 0, {}, litera);
      QApplication::sendEvent(QApplication::focusWidget(), &nacisniecie);
    }
  }
  void nacisnij(Qt::Key klawisz, Qt::KeyboardModifiers z = {}) {
    QWidget* const widok = QApplication::focusWidget();
    QTest::keyClick(widok ? widok : this, klawisz, z);
  }
};

}  // namespace muravel::interfejs
