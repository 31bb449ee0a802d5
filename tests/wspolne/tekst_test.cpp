/*
 * Checks the lossy UTF-8 repair and the validity test against one table of inputs and expected
 * texts.
 */
#include "wspolne/tekst.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

TEST(Tekst, EveryInvalidSequenceBecomesOneReplacement) {
  // The literal with \xFF is split because "b" is a hex digit and would join the escape.
  const struct {
    const char* bajty;
    const char* wynik;
  } przypadki[] = {
      {"zażółć gęślą jaźń", "zażółć gęślą jaźń"},
      {"😀 and eight ASCII bytes", "😀 and eight ASCII bytes"},
      {"a\xFF"
       "b",
       "a\uFFFDb"},
      {"cut \xE2\x82", "cut \uFFFD"},                    // a character that ends too early
      {"\xC0\xAF", "\uFFFD\uFFFD"},                      // overlong
      {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},            // a surrogate
      {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},  // above U+10FFFF
  };
  for (const auto& [bajty, wynik] : przypadki) {
    EXPECT_EQ(stratnie_utf8(bajty), wynik);
    // Input is valid exactly when the repair leaves it unchanged.
    EXPECT_EQ(jest_utf8(bajty), std::string_view(bajty) == wynik) << wynik;
  }
}

}  // namespace
}  // namespace muravel
