/*
 * Draws the program's icon in code, once for each size, so that small ones aren't scaled down from
 * a large picture.
 */
#include "interface/ekrany/ikona.h"

#include <QPainter>

#include "interface/malarze/barwy.h"
#include "interface/malarze/szklo.h"

namespace muravel::interfejs {

// Speech with a piece taken out, on a square of 16 units.
QIcon ikonaProgramu() {
  // Middle and height of each bar: {5.5, 10} reaches from 4.7 to 6.3 across and from 3 to 13 down.
  // Only the one at 13 is red.
  constexpr std::pair<double, double> slupki[] = {{3, 4}, {5.5, 10}, {8, 6}, {13, 8}};
  QIcon ikona;
  for (const int rozmiar : {16, 32, 48, 64, 256}) {
    QPixmap obraz(rozmiar, rozmiar);
    obraz.fill(Qt::transparent);
    QPainter p(&obraz);
    p.scale(rozmiar / 16.0, rozmiar / 16.0);
    malujPlyte(p, {0, 0, 16, 16}, 3.5, Barwy::tlo);
    for (const auto& [x, wysokosc] : slupki) {
      const QRectF slupek(x - 0.8, 8 - wysokosc / 2, 1.6, wysokosc);
      malujPlyte(p, slupek, pastylka, x < 10 ? Barwy::niebieskiJasny : Barwy::czerwonyJasny);
    }
    p.end();
    ikona.addPixmap(obraz);
  }
  return ikona;
}

}  // namespace muravel::interfejs
