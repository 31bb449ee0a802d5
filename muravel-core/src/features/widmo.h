// Short frames of 16 kHz sound and their spectra, from which the models' features are made.
#pragma once
#include <span>

#include "support/liczenie.h"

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

// Frames under a Hann window, a row each.
Macierz<double> ramki_z_oknem(const Ramki& ramki, std::size_t pierwsza, std::size_t ile);

// Cosines and sines for the spectrum of a frame that zeros lengthen to `rozmiar` samples.
//
// Power stays the same when the sound is shifted. Around its middle a frame is the sum of an even
// and an odd half; cosines see only the one and sines only the other: half the multiplications.
struct BazaDft {
  Macierz<double> cosinusy, sinusy;
};
BazaDft baza_dft(std::size_t dlugosc, std::size_t rozmiar);

// A row of rozmiar / 2 + 1 powers for every frame.
Macierz<double> widmo_mocy(const BazaDft& baza, const Macierz<double>& ramki);

}  // namespace muravel
