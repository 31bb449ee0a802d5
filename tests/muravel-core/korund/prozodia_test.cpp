/*
 * Compares the prosody features of words with stored reference results, then checks the limits: no
 * words, no samples, silence, and words that lie partly or wholly outside the signal.
 */
#include "korund/prozodia.h"

#include <gmock/gmock.h>

#include <cmath>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

TEST(ProzodiaKorunda, DescribesWordsAsTheReferenceDoes) {
  for (const auto& przypadek : wzorzec("prozodia")) {
    std::vector<SlowoProzodii> slowa;
    for (const auto& s : przypadek["slowa"]) slowa.push_back({s[0], s[1], s[2], s[3]});
    const auto wiersze = cechy_prozodii(sygnal(przypadek["probki"]), slowa);
    // The loops below index the reference by the rows of the result, so a different count must end
    // the test here.
    ASSERT_EQ(wiersze.size(), przypadek["wynik"].size());
    for (std::size_t i = 0; i < wiersze.size(); ++i)
      for (std::size_t k = 0; k < wiersze[i].size(); ++k)
        EXPECT_NEAR(wiersze[i][k], double(przypadek["wynik"][i][k]), 2e-4)
            << "word " << i << ", column " << k;
  }
}

TEST(ProzodiaKorunda, SilenceHasNoPitch) {
  EXPECT_TRUE(cechy_prozodii({}, {}).empty());
  const std::vector<SlowoProzodii> slowa = {{-1, 0.5, 0, 3}, {0.6, 50, 1, 3}, {60, 61, 1, 3}};
  for (const std::size_t ile : {0, 16000})
    for (const WierszProzodii& wiersz : cechy_prozodii(std::vector<float>(ile), slowa)) {
      EXPECT_EQ(wiersz[0], 0);
      EXPECT_EQ(wiersz[1], 0);
      // NaN fails this comparison too, so it also catches a division by zero energy or length.
      for (const float x : wiersz) EXPECT_LE(std::abs(x), 6);
    }
}

}  // namespace
}  // namespace muravel
