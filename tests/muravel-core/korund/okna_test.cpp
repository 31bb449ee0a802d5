/*
 * Checks how a recording is cut into windows no longer than 28 s, how the loudness threshold
 * follows from the samples and how the batch size is read from the environment. mowa() builds loud
 * sound with silent pauses at 16000 samples a second, and okno() compares the bounds of a window
 * to within 0.01 s.
 */
#include "korund/okna.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstdlib>

#include "korund/nagranie.h"
#include "zmienna_probna.h"

namespace muravel {
namespace {

using testing::ElementsAre;

// Sound with a pause of `przerwa` seconds in the middle of each of these.
std::vector<float> mowa(double trwanie, const std::vector<double>& przerwy, double przerwa = 0.4) {
  std::vector<float> probki(std::size_t(trwanie * 16000));
  for (std::size_t i = 0; i < probki.size(); ++i) probki[i] = i % 2 ? 0.3f : -0.3f;
  for (const double srodek : przerwy)
    std::fill_n(probki.begin() + std::ptrdiff_t((srodek - przerwa / 2) * 16000),
                std::size_t(przerwa * 16000), 0.0f);
  return probki;
}

auto okno(double start, double koniec) {
  return testing::AllOf(testing::Field(&Odcinek::start, testing::DoubleNear(start, 0.01)),
                        testing::Field(&Odcinek::koniec, testing::DoubleNear(koniec, 0.01)));
}

TEST(OknaTranskrypcji, BeginInPauses) {
  // The last pause before a window gets too long.
  EXPECT_THAT(okna_transkrypcji(mowa(40, {5, 12, 25, 38}), 28),
              ElementsAre(okno(0, 25), okno(25, 40)));
  // Too short a pause is none, and so is one right after another border.
  EXPECT_THAT(okna_transkrypcji(mowa(40, {15}, 0.2), 28), ElementsAre(okno(0, 20), okno(20, 40)));
  // From 20 the second window could reach 48 at most and finds no pause, so the stretch up to the
  // pause at 49 is halved at 34.5. The last 31 s are halved at 64.5.
  EXPECT_THAT(
      okna_transkrypcji(mowa(80, {20, 49, 49.8}), 28),
      ElementsAre(okno(0, 20), okno(20, 34.5), okno(34.5, 49), okno(49, 64.5), okno(64.5, 80)));
  // Two windows would be 35 s long each, so it takes three equal ones.
  EXPECT_THAT(okna_transkrypcji(mowa(70, {}), 28),
              ElementsAre(okno(0, 70 / 3.0), okno(70 / 3.0, 140 / 3.0), okno(140 / 3.0, 70)));
  EXPECT_THAT(okna_transkrypcji(std::vector<float>(159), 28), ElementsAre(Odcinek{0, 0.0099375}));
  EXPECT_THAT(okna_transkrypcji({}, 28), ElementsAre(Odcinek{}));
}

TEST(OknaTranskrypcji, LoudnessIsRelativeToTheLoudParts) {
  const std::vector<float> probki = mowa(10, {5}, 2);
  // The 2 s of silence must not lower the level: the threshold stays 25 dB below an amplitude of
  // 0.3.
  EXPECT_NEAR(prog_glosnosci(probki), 20 * std::log10(0.3) - 25, 1e-6);
  EXPECT_EQ(prog_glosnosci(std::vector<float>(159)), -200);
}

TEST(OknaTranskrypcji, BatchSizeComesFromTheEnvironment) {
  const struct {
    const char* wartosc;
    std::size_t okien;
  } przypadki[] = {{"+4", 4}, {"3", 3}, {"4x", 2}, {"-4", 2}, {"+", 2}, {"0", 2}, {"", 2}};
  for (const auto& [wartosc, okien] : przypadki) {
    const ZmiennaProbna paczka("MURAVEL_WHISPER_PACZKA", wartosc);
    EXPECT_EQ(rozmiar_paczki(), okien) << wartosc;
  }
  // Each ZmiennaProbna has gone out of scope by now, so the default must be back.
  EXPECT_EQ(rozmiar_paczki(), 2u);
}

}  // namespace
}  // namespace muravel
