#include "odniesienia/wzorzec.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

// Every fixture of sound rests on this: both languages make the same samples of a recipe.
TEST(Wzorzec, DzwiekZPrzepisuJestTenSam) {
  for (const auto& przypadek : wzorzec("przepisy")) {
    const std::vector<float> probki = sygnal(przypadek["probki"]);
    EXPECT_EQ(probki.size(), przypadek["probek"]);
    for (const auto& [i, wartosc] : przypadek["wynik"].items())
      EXPECT_NEAR(probki.at(std::stoul(i)), wartosc.get<float>(), 1e-7) << "sample " << i;
  }
}

}  // namespace
}  // namespace muravel
