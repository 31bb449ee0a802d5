/*
 * Builds a column that stays centred and no wider than asked, inside a scroller that fills the
 * screen.
 */
#include "interface/kontrolki/uklad.h"

#include "interface/kontrolki/pola.h"

namespace muravel::interfejs {

QVBoxLayout* kolumnaEkranu(QWidget& ekran, int szerokosc) {
  auto* tresc = new QWidget;
  auto* kolumna = new QWidget;
  kolumna->setMaximumWidth(szerokosc);
  auto* rzad = uklad<QHBoxLayout>(tresc);
  rzad->addStretch(1);
  // Against 1 and 1 the column gets nearly all the width; the side stretches grow once it reaches
  // its maximum.
  rzad->addWidget(kolumna, 1000);
  rzad->addStretch(1);
  uklad(&ekran)->addWidget(new Przewijane(tresc));
  auto* wynik = uklad(kolumna);
  wynik->setContentsMargins(0, 24, 0, 24);
  return wynik;
}

}  // namespace muravel::interfejs
