/*
 * Checks the mel spectrum against a slow Fourier sum written from the definition, on chosen frames
 * and bands, and checks that a filter file of the wrong size is refused.
 */
#include "korund/mel.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

#include "foldery.h"
#include "katalog_probny.h"
#include "tekst_bledu.h"
#include "tony.h"

namespace muravel {
namespace {

std::filesystem::path plik_filtrow() {
  return modele_probne / "korund8_pakiet/mel_filters_128.f32";
}

// The logarithm of one band's energy, straight from the definition.
double energia(std::span<const float> probki, const Pasmo& pasmo, int ramka) {
  const auto probka = [&](int i) {  // the window is mirrored at its ends
    // Mirroring doesn't repeat the end sample: -1 reads 1, and 480000 reads 479998. Places after
    // the recording but inside the window are silence.
    if (i < 0) i = -i;
    if (i >= 480000) i = 2 * 479999 - i;
    return i < int(probki.size()) ? double(probki[std::size_t(i)]) : 0.0;
  };
  double suma = 0;
  for (std::size_t k = 0; k < pasmo.wagi.size(); ++k) {
    std::complex<double> prazek;
    // A frame takes 400 samples around ramka * 160, so frame 0 begins at -200 and needs the
    // mirror.
    for (int n = 0; n < 400; ++n) {
      const double kat = 2 * std::numbers::pi * n / 400;
      prazek += probka(ramka * 160 - 200 + n) * (0.5 - 0.5 * std::cos(kat)) *
                std::polar(1.0, -kat * double(pasmo.pierwszy_prazek + k));
    }
    suma += pasmo.wagi[k] * std::norm(prazek);
  }
  return std::log10(std::max(suma, 1e-10));
}

TEST(LogMelWhispera, GivesTheEnergiesOfItsBands) {
  const std::vector<Pasmo> filtry = wczytaj_filtry_melowe(plik_filtrow());
  std::vector<float> probki = zagraj({{0, Ton::tak}, {0.3, Ton::dom}, {29.8, Ton::nie}}, 31);
  std::vector<float> mel(ramek_mel * pasm_whispera);
  log_mel_whispera(probki, filtry, mel);

  // Undoes the scaling (x + 4) / 4 to get the loudest logarithm back. Values more than 8 below it
  // are raised to that floor.
  const double najglosniejsze = double(*std::ranges::max_element(mel)) * 4 - 4;
  for (const int ramka : {0, 1, 24, 30, 1500, 2980, 2999})
    for (const std::size_t pasmo : {0, 7, 12, 31, 127}) {
      const double oczekiwane = std::max(energia(probki, filtry[pasmo], ramka), najglosniejsze - 8);
      EXPECT_NEAR(mel[std::size_t(ramka) * pasm_whispera + pasmo], (oczekiwane + 4) / 4, 1e-5)
          << ramka << " " << pasmo;
    }

  // The buffer still holds the previous result, so every value must be overwritten. Silence gives
  // log10(1e-10) = -10, and (-10 + 4) / 4 = -1.5.
  log_mel_whispera({}, filtry, mel);
  EXPECT_THAT(mel, testing::Each(-1.5f));
}

TEST(LogMelWhispera, RefusesFiltersOfAnotherSize) {
  const KatalogProbny katalog;
  const auto plik = katalog / "filtry";
  std::filesystem::copy(plik_filtrow(), plik);
  // One byte less and one more than 128 * 201 * 4 = 102912.
  for (const std::size_t rozmiar : {102911, 102913}) {
    std::filesystem::resize_file(plik, rozmiar);
    EXPECT_EQ(
        tekst_bledu([&] { wczytaj_filtry_melowe(plik); }),
        plik.string() + ": " + std::to_string(rozmiar) + " B, a filtry 128×201 f32 to 102912 B");
  }
}

}  // namespace
}  // namespace muravel
