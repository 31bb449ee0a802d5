/*
 * Draws small glyphs from strokes and filled bars on a grid of 16 by 16, with y growing downwards.
 * malujGlif() fits the grid to the field and hands a Rysownik, which carries painter and colour,
 * to the function for the glyph. Stroke widths are in grid units too, so they scale along.
 */
#include "interface/malarze/glif.h"

#include <QPainter>
#include <QPainterPath>

#include "interface/malarze/piksele.h"

namespace muravel::interfejs {
namespace {

class Rysownik {
 public:
  Rysownik(QPainter& p, QColor kolor) : p_(p), kolor_(kolor) {}

  void kreska(const QPainterPath& sciezka, double grubosc, Qt::PenCapStyle konce = Qt::RoundCap) {
    p_.strokePath(sciezka, QPen(kolor_, grubosc, Qt::SolidLine, konce, Qt::RoundJoin));
  }
  // Needs at least one point, since the path starts at the first. The loop's line to that same
  // point has no length and adds nothing.
  void lamana(std::initializer_list<QPointF> punkty, double grubosc) {
    QPainterPath sciezka(*punkty.begin());
    for (const QPointF& punkt : punkty) sciezka.lineTo(punkt);
    kreska(sciezka, grubosc);
  }
  // Takes the four edges, not a width and a height.
  void belka(double lewo, double gora, double prawo, double dol, double promien) {
    QPainterPath sciezka;
    sciezka.addRoundedRect(QRectF(QPointF(lewo, gora), QPointF(prawo, dol)), promien, promien);
    p_.fillPath(sciezka, kolor_);
  }

 private:
  QPainter& p_;
  QColor kolor_;
};

// Angles here run clockwise, the painter's the other way.
void luk(QPainterPath& sciezka, QPointF srodek, double promien, double od, double obrot) {
  // arcTo() first draws a line from the current position to the start of the arc, so callers let
  // their line end exactly there.
  sciezka.arcTo(QRectF(srodek.x() - promien, srodek.y() - promien, 2 * promien, 2 * promien), -od,
                -obrot);
}

void magnes(Rysownik& r) {
  QPainterPath podkowa({4.5, 3.4});
  podkowa.lineTo(4.5, 9.4);
  // From 180, the left, back through 90, the bottom, to 0: the arc takes over at x = 4.5 and ends
  // at 11.5, where the other leg goes up.
  luk(podkowa, {8, 9.4}, 3.5, 180, -180);
  podkowa.lineTo(11.5, 3.4);
  r.kreska(podkowa, 2.6, Qt::FlatCap);
  for (const double x : {4.5, 11.5}) r.belka(x - 1.9, 2.1, x + 1.9, 4.5, 0.75);
}

void luz(Rysownik& r) {
  r.lamana({{8, 2.4}, {8, 13.6}}, 2.2);
  r.lamana({{4.6, 4.6}, {1.6, 8}, {4.6, 11.4}}, 2);
  r.lamana({{11.4, 4.6}, {14.4, 8}, {11.4, 11.4}}, 2);
}

void prowadzenie(Rysownik& r) {
  r.lamana({{8, 2.1}, {8, 13.9}}, 2);
  r.lamana({{1.5, 8}, {4.7, 8}}, 1.9);
  r.lamana({{3.2, 6.5}, {4.8, 8}, {3.2, 9.5}}, 1.9);
  r.lamana({{14.5, 8}, {11.3, 8}}, 1.9);
  r.lamana({{12.8, 6.5}, {11.2, 8}, {12.8, 9.5}}, 1.9);
}

void klodka(Rysownik& r, bool zamknieta) {
  r.belka(1.4, 12.4, 4.8, 14.8, 0.7);
  r.belka(6.1, 12.4, 10.1, 14.8, 0.7);
  r.belka(11.4, 12.4, 14.6, 14.8, 0.7);
  r.belka(4.6, 6.6, 11.4, 11.2, 1.1);
  QPainterPath palak({6.2, 6.6});
  if (zamknieta) {
    palak.lineTo(6.2, 4.7);
    // Clockwise from the left over the top to the right, at x = 9.8; the line after it comes down
    // to the body.
    luk(palak, {8, 4.7}, 1.8, 180, 180);
    palak.lineTo(9.8, 6.6);
  } else {
    palak.lineTo(6.2, 4.4);
    // Stops 10 degrees short of the right side and has no second leg: the end hangs near (9.8,
    // 4.1), 2.5 above the body.
    luk(palak, {8, 4.4}, 1.8, 180, 170);
  }
  r.kreska(palak, 1.7);
}

}  // namespace

void malujGlif(QPainter& p, const QRectF& pole, Glif glif, double rozmiar, QColor kolor) {
  p.save();
  ustawZnak(p, pole, rozmiar, 16);
  Rysownik r(p, kolor);
  switch (glif) {
    case Glif::magnes:
      magnes(r);
      break;
    case Glif::luz:
      luz(r);
      break;
    case Glif::prowadzenie:
      prowadzenie(r);
      break;
    case Glif::klodkaOtwarta:
      klodka(r, false);
      break;
    case Glif::klodkaZamknieta:
      klodka(r, true);
      break;
  }
  p.restore();
}

}  // namespace muravel::interfejs
