/*
 * Compares the measured levels and pauses with stored reference cases. Each case from wzorzec
 * brings its samples, its settings and the expected numbers, which have to agree within a small
 * tolerance.
 */
#include "audio/cisza.h"

#include <gmock/gmock.h>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using testing::DoubleNear;
using testing::Pointwise;

TEST(Cisza, LevelsAgreeWithTheReference) {
  for (const auto& przypadek : wzorzec("poziomy")) {
    const auto wynik = poziomy_ramek(sygnal(przypadek["probki"]), 16000);
    EXPECT_THAT(wynik.poziomy, Pointwise(DoubleNear(1e-6), przypadek["poziomy"]));
    EXPECT_NEAR(wynik.odniesienie, przypadek["odniesienie"], 1e-6);
    EXPECT_EQ(wynik.krok, przypadek["hop"]);
  }
}

TEST(Cisza, PausesAgreeWithTheReference) {
  for (const auto& przypadek : wzorzec("cisze")) {
    PomiarCiszy pomiar(przypadek["probki"]["czestotliwosc"],
                       {.mimo_szumu = przypadek["na_tle_szumu"]});
    const std::vector<float> probki = sygnal(przypadek["probki"]);
    const auto polowa = probki.size() / 2;
    // Fed in two halves, so that the measurement has to carry its state over the cut; a pause that
    // spans the middle must not fall apart.
    pomiar.dodaj(std::span(probki).first(polowa));
    pomiar.dodaj(std::span(probki).subspan(polowa));
    // The pauses are laid out flat as start, end, start, end. One too many or too few makes the
    // lengths differ, which fails the comparison as well.
    std::vector<double> wynik, oczekiwane;
    for (const Silence& cisza : pomiar.cisze()) wynik.insert(wynik.end(), {cisza.start, cisza.end});
    for (const auto& cisza : przypadek["wynik"])
      oczekiwane.insert(oczekiwane.end(), cisza.begin(), cisza.end());
    EXPECT_THAT(wynik, Pointwise(DoubleNear(1e-9), oczekiwane)) << przypadek["nazwa"];
  }
}

}  // namespace
}  // namespace muravel
