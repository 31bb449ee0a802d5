// Short frames of 16 kHz sound, from whose spectra the models' features are made.
#pragma once
#include <span>

#include "support/transformata.h"

namespace muravel {

inline constexpr std::size_t dlugosc_ramki = 400;  // samples: 25 ms

// A recording as overlapping frames, one every `hop` samples.
struct Ramki {
  std::size_t hop;
  std::span<const float> probki;

  std::size_t ile() const {
    return probki.size() < dlugosc_ramki ? 0 : (probki.size() - dlugosc_ramki) / hop + 1;
  }
};

// Writes a frame under a Hann window, 400 values.
void wytnij_ramke(const Ramki& ramki, std::size_t nr, std::span<double> wynik);

}  // namespace muravel
