#include "support/rownolegle.h"

#include <gmock/gmock.h>

#include <stdexcept>
#include <vector>

namespace muravel {
namespace {

TEST(Rownolegle, EveryStepRunsOnceAndTheFirstFailureComesBack) {
  std::vector<int> razy(1000);
  rownolegle(razy.size(), [&](std::size_t i) { ++razy[i]; });
  EXPECT_THAT(razy, testing::Each(1));

  rownolegle(0, [](std::size_t) { FAIL(); });
  EXPECT_THROW(rownolegle(100,
                          [](std::size_t i) {
                            if (i == 7) throw std::runtime_error("7");
                          }),
               std::runtime_error);
}

}  // namespace
}  // namespace muravel
