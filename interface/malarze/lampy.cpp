/*
 * Paints a dithered background by blending a base colour towards the lamps' colour. obraz first
 * has oswietl fill swiatlo_, one strength per pixel in row order, then walks it in the same order,
 * adds a threshold from progi and cuts to whole levels. The strengths depend on the size alone, so
 * a new colour reuses them.
 */
#include "interface/malarze/lampy.h"

#include <array>
#include <cmath>

#include "interface/malarze/barwy.h"

namespace muravel::interfejs {
namespace {

struct Lampa {
  float x, y, promien, szczyt;

  float swiatlo(float px, float py) const {
    const float dx = px - x, dy = py - y;
    // Held at zero beyond promien, since squaring a negative value would bring light back. Halfway
    // out, a quarter of szczyt is left.
    const float dalej = std::max(0.0F, 1 - std::sqrt(dx * dx + dy * dy) / promien);
    return szczyt * dalej * dalej;
  }
};

// Thresholds between two levels, spread evenly over a square of eight pixels.
constexpr auto progi = [] {
  std::array<std::array<float, 8>, 8> wynik{};
  for (unsigned y = 0; y < 8; ++y)
    for (unsigned x = 0; x < 8; ++x) {
      // The lowest bits of x and y end up highest, so neighbours get distant thresholds: (0, 0)
      // has place 0 and (1, 0) place 32, or 0.508.
      unsigned miejsce = 0;
      for (unsigned bit = 0; bit < 3; ++bit)
        miejsce = miejsce << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
      wynik[y][x] = (static_cast<float>(miejsce) + 0.5F) / 64;
    }
  return wynik;
}();

}  // namespace

void Lampy::oswietl(QSize piksele) {
  if (piksele == rozmiar_) return;
  rozmiar_ = piksele;
  const auto szer = static_cast<float>(piksele.width()), wys = static_cast<float>(piksele.height());
  const float m = std::max(szer, wys);
  const Lampa dolna{0.08F * szer, 1.05F * wys, 0.74F * m, 0.42F};
  const Lampa gorna{0.96F * szer, -0.08F * wys, 0.62F * m, 0.26F};
  swiatlo_.resize(static_cast<std::size_t>(piksele.width()) * piksele.height());
  float* cel = swiatlo_.data();
  for (int y = 0; y < piksele.height(); ++y)
    for (int x = 0; x < piksele.width(); ++x) {
      // Two lights join without passing 1: strengths of 0.42 and 0.26 give 1 - 0.58 * 0.74 = 0.57.
      const float px = static_cast<float>(x) + 0.5F, py = static_cast<float>(y) + 0.5F;
      *cel++ = 1 - (1 - dolna.swiatlo(px, py)) * (1 - gorna.swiatlo(px, py));
    }
}

QImage Lampy::obraz(QSize piksele, QColor kolor) {
  oswietl(piksele);
  QImage wynik(piksele, QImage::Format_RGB32);
  const std::array tlo{Barwy::tlo.red(), Barwy::tlo.green(), Barwy::tlo.blue()};
  const std::array lampy{kolor.red(), kolor.green(), kolor.blue()};
  const float* swiatlo = swiatlo_.data();
  for (int y = 0; y < piksele.height(); ++y) {
    auto* linia = reinterpret_cast<QRgb*>(wynik.scanLine(y));
    const auto& prog = progi[static_cast<std::size_t>(y & 7)];
    for (int x = 0; x < piksele.width(); ++x) {
      const float ile = *swiatlo++, krok = prog[static_cast<std::size_t>(x & 7)];
      const auto skladowa = [&](std::size_t i) {
        const auto od = static_cast<float>(tlo[i]), ku = static_cast<float>(lampy[i]);
        // Thresholds stay below 1, so 255 cannot overflow. A level of 20.25 becomes 21 on a
        // quarter of the pixels.
        return static_cast<unsigned>(static_cast<int>(od + (ku - od) * ile + krok));
      };
      linia[x] = 0xFF000000 | skladowa(0) << 16 | skladowa(1) << 8 | skladowa(2);
    }
  }
  return wynik;
}

}  // namespace muravel::interfejs
