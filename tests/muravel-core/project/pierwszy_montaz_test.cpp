#include "project/pierwszy_montaz.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

// Somebody speaks at once in the next clip: the word seemed to begin in the silent one, which was
// cut out.
TEST(PierwszyMontaz, KeepsASilentClipBeforeOneThatBeginsWithAWord) {
  AnalysisResult analiza{.sampleRate = 1000, .segments = {{1850, 3000}}};
  analiza.words = {{"a", 1.95, 2.3, 1, 1}};
  EXPECT_EQ(pierwszy_montaz(analiza, {{.r0 = 0, .r1 = 2000}, {.r0 = 2000, .r1 = 3000}}),
            (std::vector<Seg>{{0, 2000}, {2000, 3000}}));
}

}  // namespace
}  // namespace muravel
