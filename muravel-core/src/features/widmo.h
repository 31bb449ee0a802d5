// Short frames of 16 kHz sound, from whose spectra the models' features are made.
#pragma once
#include <span>
#include <vector>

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

// Whether the window's last value repeats its first, or only the next period would.
enum class OknoHanna { symetryczne, okresowe };

// Writes a frame under a Hann window, 400 values.
void wytnij_ramke(const Ramki& ramki, std::size_t nr, std::span<double> wynik,
                  OknoHanna okno = OknoHanna::symetryczne);

// How much some neighbouring lines of a spectrum count.
struct Pasmo {
  std::size_t pierwszy_prazek;
  std::vector<double> wagi;
};

// The energies of bands in one frame after another. For one thread.
class EnergiePasm {
 public:
  EnergiePasm(const Ramki& ramki, std::span<const Pasmo> pasma,
              OknoHanna okno = OknoHanna::symetryczne);

  void operator()(std::size_t nr_ramki, std::span<double> energie);

 private:
  Ramki ramki_;
  std::span<const Pasmo> pasma_;
  OknoHanna okno_;
  const DokladnaTransformata& transformata_;
  std::vector<double> ramka_, moce_;
  DokladneWidmo widmo_;
};

}  // namespace muravel
