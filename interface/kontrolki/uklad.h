// How everything is laid out.
#pragma once
#include <QVBoxLayout>
#include <QWidget>

namespace muravel::interfejs {

// A column without margins.
template <class Uklad = QVBoxLayout>
Uklad* uklad(QWidget* gdzie, int odstep = 0) {
  auto* wynik = new Uklad(gdzie);
  wynik->setContentsMargins(0, 0, 0, 0);
  wynik->setSpacing(odstep);
  return wynik;
}

// Where there isn't room for all, others are cut off.
template <class W>
W* zawszeCaly(W* widok) {
  QSizePolicy miejsce = widok->sizePolicy();
  miejsce.setHorizontalPolicy(QSizePolicy::Minimum);
  widok->setSizePolicy(miejsce);
  return widok;
}

// A column in the middle of the screen, no wider than that; it scrolls where the window is too low.
QVBoxLayout* kolumnaEkranu(QWidget& ekran, int szerokosc);

}  // namespace muravel::interfejs
