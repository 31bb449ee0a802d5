/*
 * Checks that the parallel loop runs each index once, hands an exception back to its caller, and
 * reports progress only for longer work.
 */
#include "support/rownolegle.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>
#include <vector>

namespace muravel {
namespace {

TEST(Rownolegle, EveryStepRunsOnceAndTheFirstFailureComesBack) {
  std::vector<int> razy(1000);
  // Each step writes just its own element, so no lock is needed.
  rownolegle(razy.size(), [&](std::size_t i) { ++razy[i]; });
  EXPECT_THAT(razy, testing::Each(1));

  rownolegle(0, [](std::size_t) { FAIL(); });
  EXPECT_THROW(rownolegle(100,
                          [](std::size_t i) {
                            if (i == 7) throw std::runtime_error("7");
                          }),
               std::runtime_error);
}

TEST(Rownolegle, LongWorkTellsItsShareToTheCallersThread) {
  std::vector<double> ulamki;  // no other thread may touch it
  // Maps progress from 0..1 into 0.5..0.75, so a half done loop reports 0.625.
  const auto postep = czesc_postepu([&](double ulamek) { ulamki.push_back(ulamek); }, 0.5, 0.75);
  rownolegle(
      1, [](std::size_t) {}, postep);
  EXPECT_THAT(ulamki, testing::IsEmpty());
  // 5000 sleeps of 50 µs make at least 250 ms of work, shared among the threads.
  rownolegle(
      5000, [](std::size_t) { std::this_thread::sleep_for(std::chrono::microseconds(50)); },
      postep);
  EXPECT_GT(ulamki.size(), 5);
  EXPECT_TRUE(std::ranges::is_sorted(ulamki));
  EXPECT_THAT(ulamki, testing::Each(testing::AllOf(testing::Gt(0.5), testing::Lt(0.75))));
}

}  // namespace
}  // namespace muravel
