#pragma once
#include <QImage>

namespace muravel::interfejs {

// Blurs a premultiplied 32-bit image in place, as good as a Gaussian of that sigma (in its pixels).
// Beyond the edges it takes what lies at them.
void rozmyj(QImage& obraz, double sigma);

}  // namespace muravel::interfejs
