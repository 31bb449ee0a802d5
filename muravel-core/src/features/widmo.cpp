#include "features/widmo.h"

#include <array>
#include <cmath>
#include <numbers>

namespace muravel {
namespace {

using OknoHanna = std::array<float, dlugosc_ramki>;

OknoHanna okno_hanna() {
  OknoHanna okno;
  for (std::size_t i = 0; i < okno.size(); ++i)
    okno[i] = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / (okno.size() - 1));
  return okno;
}

}  // namespace

void wytnij_ramke(const Ramki& ramki, std::size_t nr, std::span<double> wynik) {
  static const OknoHanna okno = okno_hanna();
  const float* const probki = ramki.probki.subspan(nr * ramki.hop, dlugosc_ramki).data();
  // A damaged sample counts as silence: it would spoil every later frame through the means.
  for (std::size_t i = 0; i < dlugosc_ramki; ++i) {
    const double probka = probki[i] * okno[i];
    wynik[i] = std::isfinite(probka) ? probka : 0;
  }
}

}  // namespace muravel
