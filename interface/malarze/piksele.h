// Sharp edges at every pixel ratio: they lie between the device's pixels, and lines are whole
// pixels thick.
#pragma once
#include <QPainter>
#include <algorithm>
#include <cmath>

namespace muravel::interfejs {

inline double ostryX(const QPainter& p, double x) {
  const QTransform t = p.deviceTransform();
  return (std::round(t.m11() * x + t.dx()) - t.dx()) / t.m11();
}
inline double ostryY(const QPainter& p, double y) {
  const QTransform t = p.deviceTransform();
  return (std::round(t.m22() * y + t.dy()) - t.dy()) / t.m22();
}
inline QRectF ostry(const QPainter& p, const QRectF& pole) {
  return {QPointF(ostryX(p, pole.left()), ostryY(p, pole.top())),
          QPointF(ostryX(p, pole.right()), ostryY(p, pole.bottom()))};
}
inline double ostraGrubosc(const QPainter& p, double grubosc) {
  const double piksel = p.deviceTransform().m22();
  return std::max(1.0, std::round(grubosc * piksel)) / piksel;
}

// A sign that is drawn in a square of `bok` units lies in the middle of its place, so large.
inline void ustawZnak(QPainter& p, const QRectF& pole, double rozmiar, double bok) {
  p.setRenderHint(QPainter::Antialiasing);
  p.translate(ostryX(p, pole.center().x() - rozmiar / 2),
              ostryY(p, pole.center().y() - rozmiar / 2));
  p.scale(rozmiar / bok, rozmiar / bok);
}

}  // namespace muravel::interfejs
