/*
 * Checks the conversion between samples and video frames: exact rates as fractions, the frame of a
 * sample, and lengths and ranges moved to whole frames. A rate or sample rate that can't be used
 * gives no grid.
 */
#include "wspolne/siatka_klatek.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>

namespace muravel {
namespace {

TEST(SiatkaKlatek, KnowsTheExactRates) {
  EXPECT_EQ(dokladne_klatki(23.976), (Ulamek{24000, 1001}));
  EXPECT_EQ(dokladne_klatki(30000 / 1001.), (Ulamek{30000, 1001}));
  EXPECT_EQ(dokladne_klatki(59.94), (Ulamek{60000, 1001}));
  EXPECT_EQ(dokladne_klatki(25), (Ulamek{25, 1}));
  // Rounds to 0, but the rate is at least 1.
  EXPECT_EQ(dokladne_klatki(0.2), (Ulamek{1, 1}));
  EXPECT_EQ(czas_klatki(25, 48000), (SiatkaKlatek{{25, 1}, 48000}));
  for (const double zle : {0., -1., std::nan("")}) EXPECT_EQ(czas_klatki(zle, 48000), std::nullopt);
  EXPECT_EQ(czas_klatki(25, 0), std::nullopt);
}

// Frame k holds the samples from its start up to the next frame's, whatever the rates.
TEST(SiatkaKlatek, EverySampleHasItsFrame) {
  for (const double tempo : {23.976, 25., 29.97, 119.88}) {
    // At 100 samples and 119.88 frames a second some frames hold no sample, so the loop below may
    // pass several at once.
    for (const std::uint64_t probki : {100u, 11025u, 44100u, 48000u}) {
      const SiatkaKlatek siatka = *czas_klatki(tempo, probki);
      for (const std::int64_t od : {0l, 3'456'789'012l}) {
        std::int64_t klatka = indeks_klatki(siatka, od);
        for (std::int64_t probka = od; probka < od + 5000; ++probka) {
          while (siatka.poczatek(klatka + 1) <= probka) ++klatka;
          ASSERT_EQ(indeks_klatki(siatka, probka), klatka) << tempo << ' ' << probki;
        }
      }
    }
  }
  // Multiplying this sample number by the rate would not fit into 64 bits.
  EXPECT_GT(indeks_klatki(*czas_klatki(29.97, 48000), std::numeric_limits<std::int64_t>::max()), 0);
}

TEST(SiatkaKlatek, ALengthBecomesWholeFrames) {
  // Halves go up and nothing falls below one frame: 2879 is 959 past a frame and gives 1920, 2880
  // gives 3840. At 29.97 one frame of 1601.6 samples becomes 1602.
  struct {
    double klatek_na_sekunde;
    std::int64_t dlugosc, cala;
  } przypadki[] = {{25, 0, 1920},      {25, 100, 1920},     {25, 2879, 1920},     {25, 2880, 3840},
                   {25, 96000, 96000}, {29.97, 1000, 1602}, {29.97, 96000, 96096}};
  for (const auto& [klatek_na_sekunde, dlugosc, cala] : przypadki)
    EXPECT_EQ(dosun_dlugosc(*czas_klatki(klatek_na_sekunde, 48000), dlugosc), cala) << dlugosc;
  EXPECT_DOUBLE_EQ(czas_klatki(29.97, 48000)->probek_na_klatke(), 1601.6);
}

TEST(SiatkaKlatek, RangesMoveToFramesUnlessTheyWouldVanish) {
  const auto siatka = czas_klatki(25, 48000);  // a frame every 1920 samples
  // The ends of the first range would both move to 0 and those of the third to 1920, so these stay
  // as they are. The last one grows from 2 samples to a whole frame.
  const std::vector<ParaProbek> zakresy{{-5, 959}, {960, 4000}, {1921, 1922}, {2879, 2881}};
  EXPECT_EQ(zakresy_na_klatki(siatka, zakresy),
            (std::vector<ParaProbek>{{-5, 959}, {1920, 3840}, {1921, 1922}, {1920, 3840}}));
  EXPECT_EQ(zakresy_na_klatki(std::nullopt, zakresy), zakresy);
}

}  // namespace
}  // namespace muravel
