/*
 * Checks the levels of a pyramid of minima and maxima and the extremes it finds for a range of
 * values.
 */
#include "interface/model/piramida.h"

#include <gtest/gtest.h>

namespace muravel::interfejs {
namespace {

TEST(PiramidaSzczytow, HasLevelsDownToThirtyTwoValues) {
  const auto poziomow = [](std::size_t minima, std::size_t maksima) {
    return PiramidaSzczytow(std::vector<std::int8_t>(minima), std::vector<std::int8_t>(maksima))
        .poziomow();
  };
  // Each level halves the one below, rounding up, until 32 or fewer are left: 1000, 500, 250, 125,
  // 63, 32.
  EXPECT_EQ(poziomow(1000, 900), 6u);
  EXPECT_EQ(poziomow(32, 32), 1u);
  EXPECT_EQ(poziomow(33, 33), 2u);
  EXPECT_EQ(poziomow(0, 5), 1u);
}

TEST(PiramidaSzczytow, FindsTheExtremesOfARange) {
  std::vector<std::int8_t> lo(1001), hi(1001);
  lo[500] = -128;
  hi[1000] = 127;  // stands alone at the end of every level
  const PiramidaSzczytow piramida(lo, hi);
  using O = PiramidaSzczytow::Obwiednia;
  EXPECT_EQ(piramida.obwiednia(0, 1001), (O{-128, 127}));
  EXPECT_EQ(piramida.obwiednia(500, 501), (O{-128, 0}));
  // The end is exclusive and the start exact: the -128 right before the range must not leak in
  // from a coarser level. Ranges are clipped to the data, and an empty one gives zeros.
  EXPECT_EQ(piramida.obwiednia(501, 508), (O{0, 0}));
  EXPECT_EQ(piramida.obwiednia(1000, 9999), (O{0, 127}));
  EXPECT_EQ(piramida.obwiednia(-5, 0), (O{0, 0}));
  EXPECT_EQ(piramida.obwiednia(5, 5), (O{0, 0}));
}

}  // namespace
}  // namespace muravel::interfejs
