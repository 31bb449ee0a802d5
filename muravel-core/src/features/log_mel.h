#pragma once
#include <optional>

#include "features/widmo.h"

namespace muravel {

inline constexpr std::size_t pasm_mel = 80;

// Triangular bands, evenly spaced on the mel scale, for the powers of a 400-point spectrum at
// 16 kHz: a column each.
Macierz<double> bank_melowy(std::size_t pasm, double od_hz, double do_hz);

// Writes the logarithmic energies of 80 bands into the first columns of `cechy`, a row per frame
// as far as both last. Each band is told less its mean and over its deviation in the `okno` frames
// around: 3 seconds unless given.
void log_mel(const Ramki& ramki, Macierz<float>& cechy, std::optional<std::size_t> okno = {});

}  // namespace muravel
