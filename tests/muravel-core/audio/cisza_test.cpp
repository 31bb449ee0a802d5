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
    const auto cisze =
        wykryj_cisze(sygnal(przypadek["probki"]), przypadek["probki"]["czestotliwosc"],
                     {.mimo_szumu = przypadek["na_tle_szumu"]});
    std::vector<double> wynik, oczekiwane;
    for (const Silence& cisza : cisze) wynik.insert(wynik.end(), {cisza.start, cisza.end});
    for (const auto& cisza : przypadek["wynik"])
      oczekiwane.insert(oczekiwane.end(), cisza.begin(), cisza.end());
    EXPECT_THAT(wynik, Pointwise(DoubleNear(1e-9), oczekiwane)) << przypadek["nazwa"];
  }
}

}  // namespace
}  // namespace muravel
