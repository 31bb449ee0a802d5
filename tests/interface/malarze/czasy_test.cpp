/*
 * Checks the ways of writing a time against one table, in which each row holds the seconds and the
 * text expected from each call.
 */
#include "interface/malarze/czasy.h"

#include <gtest/gtest.h>

#include <cmath>

namespace muravel::interfejs {

TEST(Czasy, AreWrittenLikeOnAClock) {
  // Whole seconds are cut by czasMSS but rounded by czasDlugosci: 3599.6 gives 59:59 and 1:00:00.
  // NaN and infinity are written as zero.
  struct {
    double sekundy;
    const char *mss, *dziesiete, *godzinny, *dlugosci;
  } const przypadki[] = {
      {65.3, "1:05", "1:05.3", "0:01:05", "1:05"},
      {5.26, "0:05", "0:05.3", "0:00:05", "0:05"},
      {3599.6, "59:59", "59:59.6", "0:59:59", "1:00:00"},
      {7325, "122:05", "122:05.0", "2:02:05", "2:02:05"},
      {std::nan(""), "0:00", "0:00.0", "0:00:00", "0:00"},
      {INFINITY, "0:00", "0:00.0", "0:00:00", "0:00"},
  };
  for (const auto& p : przypadki) {
    SCOPED_TRACE(p.sekundy);
    EXPECT_EQ(czasMSS(p.sekundy), p.mss);
    EXPECT_EQ(czasMSS(p.sekundy, 1), p.dziesiete);
    EXPECT_EQ(czasGodzinny(p.sekundy), p.godzinny);
    EXPECT_EQ(czasDlugosci(p.sekundy), p.dlugosci);
  }
}

}  // namespace muravel::interfejs
