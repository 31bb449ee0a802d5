/*
 * Plays in-memory sounds through the time stretcher step by step and checks what comes out: its
 * length, its pitch, its joints and the position reached in the source. A helper collects the
 * first channel of the steps until the source is nearly used up.
 */
#include "odsluch/zmiana_tempa.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

namespace muravel {
namespace {

std::vector<float> rozciagniety(ZrodloDzwieku& dzwiek, double tempo) {
  std::vector<float> wynik;
  ZmianaTempa zmiana(dzwiek, 0, tempo);
  while (zmiana.pozycja() < dzwiek.ramek() - 4096) {
    const Kanaly krok = zmiana.dalej(dzwiek, tempo);
    wynik.insert(wynik.end(), krok[0].begin(), krok[0].end());
  }
  return wynik;
}

TEST(ZmianaTempa, AToneLastsAsLongAsAskedAndKeepsItsPitch) {
  constexpr double ton = 2 * std::numbers::pi * 213 / 48000;
  std::vector<float> probki(96000);
  for (std::size_t i = 0; i < probki.size(); ++i)
    probki[i] = float(0.5 * std::sin(ton * double(i)));
  DzwiekWPamieci dzwiek({{probki}, 48000});
  for (const double tempo : {0.5, 1.0, 1.37, 2.0, 4.0}) {
    const std::vector<float> wynik = rozciagniety(dzwiek, tempo);
    // A step gives 512 frames and moves the source on by 512 * tempo (768 at 1.5), so the loop
    // passes its end by at most one such step.
    EXPECT_NEAR(double(wynik.size()) * tempo, 96000 - 4096, 512 * tempo);
    // A pure tone obeys x[i+1] + x[i-1] = 2 cos(w) x[i]; a bad joint or another pitch doesn't.
    double blad = 0;
    // The first 1024 frames are left out, and i + 1 must stay inside the result.
    for (std::size_t i = 1024; i + 1 < wynik.size(); ++i)
      blad = std::max(blad, std::abs(wynik[i + 1] + wynik[i - 1] - 2 * std::cos(ton) * wynik[i]));
    EXPECT_LT(blad, 0.002) << tempo;
  }
}

TEST(ZmianaTempa, AConstantStaysConstantFromTheStart) {
  DzwiekWPamieci dzwiek({{std::vector<float>(48000, 0.25F)}, 48000});
  ZmianaTempa tempo(dzwiek, 10000, 1.5);
  for (int i = 0; i < 10; ++i)
    EXPECT_THAT(tempo.dalej(dzwiek, 1.5)[0], testing::Each(testing::FloatNear(0.25F, 1e-6F)));
  EXPECT_EQ(tempo.pozycja(), 10000 + 10 * 768);
}

}  // namespace
}  // namespace muravel
