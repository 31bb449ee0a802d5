// Glass: a translucent plate with a thin rim that catches the light from above.
#pragma once
#include <QColor>
#include <QPainterPath>
#include <QRectF>
#include <limits>

class QPainter;

namespace muravel::interfejs {

// Corner radii. Larger ones than the plate has room for give half of its shorter side.
inline constexpr double pastylka = std::numeric_limits<double>::infinity();

QPainterPath zaokraglony(const QRectF& pole, double promien);

void malujPlyte(QPainter& p, const QRectF& pole, double promien, const QBrush& wypelnienie);
// A line inside the plate's edge.
void malujObwodke(QPainter& p, const QRectF& pole, double promien, double grubosc,
                  const QBrush& czym);
void malujRant(QPainter& p, const QRectF& pole, double promien, double sila);

// What shows which control the keyboard has.
void malujFokus(QPainter& p, const QRectF& pole, double promien);
inline void malujRantLubFokus(QPainter& p, const QRectF& pole, double promien, bool fokus,
                              double sila = 1) {
  fokus ? malujFokus(p, pole, promien) : malujRant(p, pole, promien, sila);
}

// The soft shadow of a plate, drawn around and below it.
void malujCien(QPainter& p, const QRectF& plyta, double promien, double krycie, double rozmycie);

}  // namespace muravel::interfejs
