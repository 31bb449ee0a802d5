/*
 * Pins down the number helpers at the edges where plain casts, rounding and parsing go wrong:
 * values outside a type's range, halves, and text that is only partly a number.
 */
#include "wspolne/liczby.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

TEST(Liczby, SaturatingConversionHasNoUndefinedCase) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  const double inf = std::numeric_limits<double>::infinity();
  EXPECT_EQ(nasycona<std::int64_t>(nan), 0);
  EXPECT_EQ(nasycona<std::int64_t>(inf), std::numeric_limits<std::int64_t>::max());
  // This is 2 to the power of 63, one more than the type holds.
  EXPECT_EQ(nasycona<std::int64_t>(9223372036854775808.0),
            std::numeric_limits<std::int64_t>::max());
  EXPECT_EQ(nasycona<std::int64_t>(-inf), std::numeric_limits<std::int64_t>::min());
  EXPECT_EQ(nasycona<std::uint64_t>(18446744073709551616.0),
            std::numeric_limits<std::uint64_t>::max());
  EXPECT_EQ(nasycona<std::uint32_t>(-0.5), 0u);
  EXPECT_EQ(nasycona<std::int8_t>(126.9f), 126);
  EXPECT_EQ(nasycona<std::int8_t>(128.0f), 127);
  EXPECT_EQ(nasycona<std::int32_t>(-2.9), -2);
}

TEST(Liczby, HalvesRoundAwayFromZeroAndNothingElseDoes) {
  // The second value is the largest double below a half; adding 0.5 and cutting off would make it
  // 1.
  for (const double x : {0.0, 0.49999999999999994, 0.5, 2.5, 4503599627370495.5, 4503599627370497.0,
                         1e300, std::numeric_limits<double>::infinity()}) {
    EXPECT_EQ(polowa_od_zera(x), std::round(x));
    EXPECT_EQ(polowa_od_zera(-x), std::round(-x));
  }
  EXPECT_EQ(polowa_od_zera(0.49999997F), 0);
  EXPECT_EQ(polowa_od_zera(-8388607.5F), -8388608);
}

TEST(Liczby, TextIsTheWholeNumberOrNothing) {
  EXPECT_EQ(liczba_z_tekstu<std::int64_t>("-5"), -5);
  EXPECT_EQ(liczba_z_tekstu<std::int64_t>("+7"), 7);
  // The last text is one above the largest value, so it gives nothing and is not saturated.
  for (const char* zly : {"", "+", "+-7", " 7", "7 ", "7.0", "9223372036854775808"})
    EXPECT_EQ(liczba_z_tekstu<std::int64_t>(zly), std::nullopt) << zly;
  EXPECT_EQ(dziesietny_tekst(1e-7), "0.0000001");
  // 309 digits and the minus sign, without an exponent.
  EXPECT_EQ(dziesietny_tekst(-std::numeric_limits<double>::max()).size(), 310u);
}

}  // namespace
}  // namespace muravel
