#include "support/liczenie.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

using testing::ElementsAre;

TEST(Liczenie, QuantileLiesBetweenNeighbours) {
  struct {
    std::vector<double> liczby;
    double q, wynik;
  } przypadki[] = {
      {{}, 0.5, 0},       {{7}, 0.9, 7},     {{3, 1, 2}, 0.5, 2},    {{3, 1, 2}, 0.25, 1.5},
      {{3, 1, 2}, -1, 1}, {{3, 1, 2}, 2, 3}, {{5, 5, 1, 5}, 0.5, 5},
  };
  for (const auto& [liczby, q, wynik] : przypadki)
    EXPECT_EQ(kwantyl(liczby, q), wynik) << q << " of " << testing::PrintToString(liczby);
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
