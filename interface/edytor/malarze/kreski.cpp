/*
 * Blends coloured marks into the top row of an image and stamps that row down the painter in
 * blocks. The calls go zacznij, dodaj for each mark, maluj: the first sets the scale and empties
 * the row, and the later two rely on both.
 */
#include "interface/edytor/malarze/kreski.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace muravel::interfejs {
namespace {

constexpr int wierszy = 32;

}  // namespace

void Kreski::zacznij(const QPainter& malarz, double szerokosc) {
  skala_ = malarz.device()->devicePixelRatioF();
  pikseli_ = std::max(0, static_cast<int>(std::ceil(szerokosc * skala_)));
  // The image only grows, so it may be wider than `pikseli_`; the columns beyond hold old content
  // and stay unused.
  if (wzor_.width() < pikseli_)
    wzor_ = QImage(pikseli_, wierszy, QImage::Format_ARGB32_Premultiplied);
  if (pikseli_ > 0) std::fill_n(reinterpret_cast<QRgb*>(wzor_.scanLine(0)), pikseli_, 0);
}

void Kreski::dodaj(double lewa, double prawa, QColor barwa) {
  const double od = std::max(0.0, lewa * skala_), po = std::min<double>(pikseli_, prawa * skala_);
  if (od >= po) return;
  auto* const piksele = reinterpret_cast<QRgb*>(wzor_.scanLine(0));
  for (int i = static_cast<int>(od); i < po; ++i) {
    // A mark from 2.5 to 4 at scale 1 gives column 2 half its colour and column 3 the whole.
    const double pokryte = std::min(po, i + 1.0) - std::max<double>(od, i);
    const double a = pokryte * barwa.alphaF();
    const auto zmieszane = [&](int nowe, int dotad) {
      return static_cast<int>(std::lround(nowe * a + dotad * (1 - a)));
    };
    const QRgb pod = piksele[i];
    piksele[i] = qRgba(zmieszane(barwa.red(), qRed(pod)), zmieszane(barwa.green(), qGreen(pod)),
                       zmieszane(barwa.blue(), qBlue(pod)), zmieszane(255, qAlpha(pod)));
  }
}

void Kreski::maluj(QPainter& malarz, double gora, double dol) {
  if (pikseli_ == 0) return;
  for (int i = 1; i < wierszy; ++i)
    std::memcpy(wzor_.scanLine(i), wzor_.constScanLine(0),
                static_cast<std::size_t>(pikseli_) * sizeof(QRgb));
  const double od = gora * skala_, po = dol * skala_;
  for (double y = std::floor(od); y < po;) {
    // The first and the last row may be covered in part.
    const double pokryte = std::min(po, y + 1) - std::max(od, y);
    // A full block is 32 rows: from 10.5 to 50 the loop draws row 10 at half opacity, then 11 to
    // 42, then 43 to 49.
    const double ile = pokryte < 1 ? 1 : std::min<double>(wierszy, std::floor(po - y));
    const double krycie = malarz.opacity();
    if (pokryte < 1) malarz.setOpacity(krycie * pokryte);
    malarz.drawImage(QRectF(0, y / skala_, pikseli_ / skala_, ile / skala_), wzor_,
                     QRectF(0, 0, pikseli_, ile));
    if (pokryte < 1) malarz.setOpacity(krycie);
    y += ile;
  }
}

}  // namespace muravel::interfejs
