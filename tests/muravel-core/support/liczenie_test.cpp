#include "support/liczenie.h"

#include <gmock/gmock.h>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using testing::ElementsAre;

TEST(Liczenie, QuantilesAgreeWithTheReference) {
  for (const auto& przypadek : wzorzec("kwantyl"))
    EXPECT_NEAR(kwantyl(przypadek["liczby"].get<std::vector<double>>(), przypadek["q"]),
                przypadek["wynik"], 1e-12)
        << przypadek;
}

TEST(Liczenie, ProductOfMatrices) {
  Macierz<double> a(2, 3), b(3, 1);
  a.dane = {1, 2, 3, 4, 5, 6};
  b.dane = {1, 10, 100};
  EXPECT_THAT(iloczyn_macierzy(a, b).dane, ElementsAre(321, 654));
  EXPECT_THAT(iloczyn_macierzy(Macierz<double>(1, 0), Macierz<double>(0, 2)).dane,
              ElementsAre(0, 0));
  EXPECT_TRUE(iloczyn_macierzy(Macierz<double>(0, 3), b).dane.empty());
}

}  // namespace
}  // namespace muravel
