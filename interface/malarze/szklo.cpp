/*
 * Draws rounded plates, their rims and their shadows. Plates and rims are first moved onto device
 * pixels and only then get their radius, so the corners fit the size that is really drawn.
 * malujRant and malujFokus both go through malujObwodke. Painter hints, pens and brushes set here
 * are not restored.
 */
#include "interface/malarze/szklo.h"

#include <QPainter>
#include <algorithm>

#include "interface/malarze/barwy.h"
#include "interface/malarze/piksele.h"
#include "interface/malarze/rozmycie.h"

namespace muravel::interfejs {
namespace {

// An infinite radius on a plate of 100 by 30 gives 15, a half circle at each end; an empty plate
// gives 0.
double zmieszczony(const QRectF& pole, double promien) {
  return std::max(0.0, std::min({promien, pole.width() / 2, pole.height() / 2}));
}

}  // namespace

QPainterPath zaokraglony(const QRectF& pole, double promien) {
  const double r = zmieszczony(pole, promien);
  QPainterPath sciezka;
  sciezka.addRoundedRect(pole, r, r);
  return sciezka;
}

void malujPlyte(QPainter& p, const QRectF& pole, double promien, const QBrush& wypelnienie) {
  const QRectF ostre = ostry(p, pole);
  const double r = zmieszczony(ostre, promien);
  p.setRenderHint(QPainter::Antialiasing);
  p.setPen(Qt::NoPen);
  p.setBrush(wypelnienie);
  p.drawRoundedRect(ostre, r, r);
}

void malujObwodke(QPainter& p, const QRectF& pole, double promien, double grubosc,
                  const QBrush& czym) {
  const QRectF brzeg = ostry(p, pole);
  const double ile = ostraGrubosc(p, grubosc), r = zmieszczony(brzeg, promien);
  QPainterPath obwodka = zaokraglony(brzeg, r);
  // Under the path's odd-even fill rule the inner shape cuts a hole and leaves a ring. Its radius
  // is smaller by the thickness, so the ring stays equally thick round the corners.
  obwodka.addPath(zaokraglony(brzeg.adjusted(ile, ile, -ile, -ile), std::max(0.0, r - ile)));
  p.setRenderHint(QPainter::Antialiasing);
  p.fillPath(obwodka, czym);
}

void malujRant(QPainter& p, const QRectF& pole, double promien, double sila) {
  if (pole.width() <= 0 || pole.height() <= 0 || sila <= 0) return;
  QLinearGradient swiatlo(pole.topLeft(), pole.bottomLeft());
  swiatlo.setStops({{0, biel(0.34 * sila)},
                    {0.3, biel(0.10 * sila)},
                    {0.7, biel(0.07 * sila)},
                    {1, biel(0.20 * sila)}});
  malujObwodke(p, pole, promien, 1, swiatlo);
}

void malujFokus(QPainter& p, const QRectF& pole, double promien) {
  malujObwodke(p, pole, promien, 2, biel(0.92));
}

void malujCien(QPainter& p, const QRectF& plyta, double promien, double krycie, double rozmycie) {
  // Soft as it is, a quarter of the pixels shows it as well.
  constexpr double skala = 0.25;
  // Three sigmas hold nearly all of the blur, so the image's edge does not cut it visibly:
  // rozmycie 20 gives sigma 12.05 and zapas 37.
  const double sigma = rozmycie * 0.57735 + 0.5, zapas = std::ceil(3 * sigma);
  const QRectF caly = plyta.adjusted(-zapas, -zapas, zapas, zapas);
  QImage cien((caly.size() * skala).toSize(), QImage::Format_ARGB32_Premultiplied);
  if (cien.isNull()) return;
  cien.fill(Qt::transparent);
  {
    // The block ends this painter before rozmyj changes the image's pixels.
    QPainter q(&cien);
    q.scale(skala, skala);
    q.translate(-caly.topLeft());
    malujPlyte(q, plyta, promien, czern(krycie));
  }
  // rozmyj counts in image pixels, each four units wide here.
  rozmyj(cien, sigma * skala);
  p.setRenderHint(QPainter::SmoothPixmapTransform);
  p.drawImage(caly, cien);
}

}  // namespace muravel::interfejs
