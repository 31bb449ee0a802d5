/*
 * Runs the quantile function over reference cases, each of which must match within 1e-12 and is
 * printed if it doesn't.
 */
#include "support/liczenie.h"

#include <gmock/gmock.h>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

TEST(Liczenie, QuantilesAgreeWithTheReference) {
  for (const auto& przypadek : wzorzec("kwantyl"))
    EXPECT_NEAR(kwantyl(przypadek["liczby"].get<std::vector<double>>(), przypadek["q"]),
                przypadek["wynik"], 1e-12)
        << przypadek;
}

}  // namespace
}  // namespace muravel
