// For what a process does only once, or reads only when it starts.
#pragma once
#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

namespace muravel {

// Runs the check in a process of its own, so that no other test has been there before.
template <class F>
void w_nowym_procesie(F&& sprawdz) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // lasts until the test ends
  EXPECT_EXIT(
      {
        sprawdz();
        // Failures there aren't printed by themselves.
        const auto& wynik = *testing::UnitTest::GetInstance()->current_test_info()->result();
        for (int i = 0; i < wynik.total_part_count(); ++i) std::cerr << wynik.GetTestPartResult(i);
        std::_Exit(testing::Test::HasFailure());
      },
      testing::ExitedWithCode(0), "");
}

}  // namespace muravel
