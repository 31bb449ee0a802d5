/*
 * Paints two controls from the values in their fields and keeps nothing between calls, so
 * animation is up to whoever changes those values. The bars are worked out once per call as
 * rectangles and drawn by one shared lambda: first into a small blurred image if there is a glow,
 * then sharply over it. The slider settles its thumb before it paints the track, because the
 * coloured part ends at the thumb's centre.
 */
#include "interface/malarze/znaki.h"

#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <array>
#include <cmath>

#include "interface/malarze/barwy.h"
#include "interface/malarze/piksele.h"
#include "interface/malarze/rozmycie.h"
#include "interface/malarze/szklo.h"

namespace muravel::interfejs {
void MalarzFali::maluj(QPainter& p, QSizeF rozmiar) const {
  constexpr int slupkow = 15;
  const double wys = rozmiar.height(), szerSlupka = 5 * skala, krok = 9 * skala;
  // Centres the row: at scale 1 it is 15 × 5 + 14 × 4 = 131 wide, so in a width of 200 it starts
  // at 34.5.
  const double lewo = (rozmiar.width() - (slupkow * szerSlupka + (slupkow - 1) * 4 * skala)) / 2;
  std::array<QRectF, slupkow> slupki;
  for (int i = 0; i < slupkow; ++i) {
    const double miejsce = i / 14.0;
    const double szybka = std::abs(std::sin(miejsce * 3.4 + 1.5 * faza));
    const double wolna = std::abs(std::sin(miejsce * 1.7 + 0.7 * faza));
    // The height runs from 0.3 × 0.62 = 0.186 to 0.62 of the field: 18.6 to 62 in a field of 100.
    // The floor of 4 counts only in fields lower than about 21.5.
    const double g = std::max(4.0, (szybka * 0.7 * (wolna * 0.55 + 0.45) + 0.3) * wys * 0.62);
    slupki[static_cast<std::size_t>(i)] = {lewo + i * krok, (wys - g) / 2, szerSlupka, g};
  }
  // One by one: for a path of them all Qt would wake its threads, on every frame.
  const auto rysuj = [&](QPainter& gdzie, const QBrush& czym) {
    gdzie.setRenderHint(QPainter::Antialiasing);
    gdzie.setPen(Qt::NoPen);
    gdzie.setBrush(czym);
    for (const QRectF& slupek : slupki) gdzie.drawRoundedRect(slupek, 2.5, 2.5);
  };

  if (poswiata) {
    constexpr double sigma = 7, zapas = 3 * sigma;
    // Half the pixels in each direction: nobody sees it in a blur.
    const QRectF caly(slupki.front().left() - zapas, 0,
                      slupki.back().right() - slupki.front().left() + 2 * zapas, wys);
    QImage blask((caly.size() / 2).toSize(), QImage::Format_ARGB32_Premultiplied);
    blask.fill(Qt::transparent);
    QPainter q(&blask);
    q.scale(0.5, 0.5);
    // Comes after the scaling, so the offset is in full-size units, like the bars.
    q.translate(-caly.topLeft());
    rysuj(q, kryjaca(*poswiata, 0.85));
    q.end();
    rozmyj(blask, sigma / 2);
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    // Twice the image's own size, not `caly`: toSize() has rounded, and the glow would be
    // stretched a little.
    p.drawImage(QRectF(caly.topLeft(), QSizeF(blask.size()) * 2), blask);
  }
  // Spans 0.19 to 0.81 of the height, just what the tallest bar can fill; shorter ones show the
  // middle of the blend.
  QLinearGradient barwa(0, wys * (0.5 - 0.31), 0, wys * (0.5 + 0.31));
  barwa.setColorAt(0, gora);
  barwa.setColorAt(1, dol);
  rysuj(p, barwa);
}

void MalarzSuwaka::maluj(QPainter& p, QSizeF rozmiar) const {
  const double szer = rozmiar.width(), srodek = rozmiar.height() / 2;
  // Size may overshoot to 1.2, opacity may not. A thumb of 14 becomes 29.4 × 20.3 at 1.
  const double q = std::clamp(nacisk, 0.0, 1.2), r = std::clamp(nacisk, 0.0, 1.0);
  // The thumb stays inside, however large the lens grows.
  const QSizeF wielkosc(std::min(galka * (1 + 1.1 * q), szer),
                        std::min(galka * (1 + 0.45 * q), rozmiar.height()));
  // The thumb travels only the width it leaves free, so it touches the ends at 0 and 1 and never
  // passes them.
  const double lewo = std::clamp(ulamek, 0.0, 1.0) * (szer - wielkosc.width());
  const QRectF soczewka({lewo, srodek - wielkosc.height() / 2}, wielkosc);
  p.setRenderHint(QPainter::Antialiasing);

  const QRectF caly = ostry(p, {0, srodek - tor / 2, szer, tor});
  p.fillPath(zaokraglony(caly, pastylka), czern(0.35));
  p.setPen(QPen(biel(0.12), 1));
  p.setBrush(Qt::NoBrush);
  // Moved in by half the pen, so that the whole line lies inside the track.
  p.drawPath(zaokraglony(caly.adjusted(0.5, 0.5, -0.5, -0.5), pastylka));
  p.fillPath(zaokraglony({caly.topLeft(), QPointF(soczewka.center().x(), caly.bottom())}, pastylka),
             kolor);

  // The white thumb fades as the lens appears: at 0.5 both are at half strength, from 1 on only
  // the lens is left.
  if (r < 1) p.fillPath(zaokraglony(soczewka, pastylka), biel(1 - r));
  if (nacisk > 0) {
    p.fillPath(zaokraglony(soczewka, pastylka), biel(0.1 * r));
    QLinearGradient brzeg(soczewka.topLeft(), soczewka.bottomLeft());
    brzeg.setStops({{0, biel(0.75 * r)}, {0.5, biel(0.25 * r)}, {1, biel(0.55 * r)}});
    p.setPen(QPen(brzeg, 1.2));
    p.drawPath(zaokraglony(soczewka.adjusted(0.6, 0.6, -0.6, -0.6), pastylka));
  }
}

}  // namespace muravel::interfejs
