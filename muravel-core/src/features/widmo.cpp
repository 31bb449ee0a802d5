/*
 * Cuts 400-sample frames from a recording, weights them with a Hann window and turns each into
 * band energies: the windowed frame goes through the transform, its squared magnitudes give 201
 * powers, and each band is a weighted sum of those.
 */
#include "features/widmo.h"

#include <cmath>
#include <numeric>

#include "support/liczenie.h"
#include "support/tablica.h"

namespace muravel {

void wytnij_ramke(const Ramki& ramki, std::size_t nr, std::span<double> wynik, OknoHanna rodzaj) {
  static const auto symetryczne = okno_hanna(dlugosc_ramki, dlugosc_ramki - 1);
  static const auto okresowe = okno_hanna(dlugosc_ramki, dlugosc_ramki);
  const auto& okno = rodzaj == OknoHanna::symetryczne ? symetryczne : okresowe;
  // `nr` must be below `ramki.ile()`: 1000 samples with a hop of 160 make 4 frames, the last one
  // reading samples 480 to 879.
  const float* const probki = ramki.probki.subspan(nr * ramki.hop, dlugosc_ramki).data();
  // A damaged sample counts as silence: it would spoil every later frame through the means.
  for (std::size_t i = 0; i < dlugosc_ramki; ++i) {
    const double probka = probki[i] * okno[i];
    wynik[i] = std::isfinite(probka) ? probka : 0;
  }
}

EnergiePasm::EnergiePasm(const Ramki& ramki, std::span<const Pasmo> pasma, OknoHanna okno)
    : ramki_(ramki),
      pasma_(pasma),
      okno_(okno),
      transformata_(DokladnaTransformata::rozmiaru(dlugosc_ramki)),
      ramka_(dlugosc_ramki),
      moce_(dlugosc_ramki / 2 + 1),
      widmo_(moce_.size()) {}

void EnergiePasm::operator()(std::size_t nr_ramki, std::span<double> energie) {
  wytnij_ramke(ramki_, nr_ramki, ramka_, okno_);
  transformata_.w_przod(ramka_, widmo_);
  tablica(moce_) = tablica(widmo_).abs2();
  for (std::size_t i = 0; i < energie.size(); ++i) {
    const auto& [pierwszy, wagi] = pasma_[i];
    // A band must end within the powers: `pierwszy` plus the number of weights is at most 201.
    energie[i] = std::inner_product(wagi.begin(), wagi.end(), moce_.begin() + pierwszy, 0.0);
  }
}

}  // namespace muravel
