// The glyphs of the editor's toolbar, which no icon font has.
#pragma once
#include <QColor>
#include <QRectF>

class QPainter;

namespace muravel::interfejs {

enum class Glif { magnes, luz, prowadzenie, klodkaOtwarta, klodkaZamknieta };

// Fills the square `rozmiar` in the middle of the field.
void malujGlif(QPainter& p, const QRectF& pole, Glif glif, double rozmiar = 17,
               QColor kolor = Qt::white);

}  // namespace muravel::interfejs
