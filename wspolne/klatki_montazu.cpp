/*
 * Looks for a frame rate by trying candidates in order; the first one whose frame grid holds every
 * edge of the edit wins.
 */
#include "wspolne/klatki_montazu.h"

#include <algorithm>
#include <array>
#include <vector>

#include "wspolne/siatka_klatek.h"

namespace muravel {

double zwykle_klatki(double srednio) {
  static constexpr std::array zwykle{24.0, 25.0, 30.0, 50.0, 60.0, 120.0};
  const auto ta = std::ranges::lower_bound(zwykle, srednio);
  return ta == zwykle.end() ? srednio : *ta;
}

double klatki_montazu(std::span<const Seg> segmenty, std::uint64_t czestotliwosc,
                      std::int64_t dlugosc, std::optional<double> filmu) {
  std::vector<double> mozliwe{24 / 1.001, 24, 25, 30 / 1.001, 30, 48, 50, 60 / 1.001, 60};
  if (filmu) mozliwe = {*filmu};
  // For a film at 30 this adds 26 to 29, the whole averages that round up to 30; without a film,
  // 12 to 59.
  for (int srednio = 12; srednio < filmu.value_or(60); ++srednio)
    if (!filmu || zwykle_klatki(srednio) == filmu) mozliwe.push_back(srednio);

  const auto ta = std::ranges::find_if(mozliwe, [&](double klatki) {
    const auto siatka = czas_klatki(klatki, czestotliwosc);
    // An edge at or past the end of the recording passes on every grid, since the last frame may
    // be incomplete.
    const auto na_niej = [&](std::int64_t probka) {
      return probka >= dlugosc || na_klatke(*siatka, probka) == probka;
    };
    return siatka && std::ranges::all_of(segmenty, [&](const Seg& seg) {
             return seg.cisza || (na_niej(seg.r0) && na_niej(seg.r1));
           });
  });
  return ta == mozliwe.end() ? filmu.value_or(0) : *ta;
}

}  // namespace muravel
