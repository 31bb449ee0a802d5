#include "media/brakujace.h"

#include <future>

#include <gmock/gmock.h>

namespace muravel {
namespace {

// Each of them was waited for, one after the other, by the window itself.
TEST(Brakujace, NobodyWaitsForADriveThatSleeps) {
  std::promise<void> obudzony;
  const std::shared_future<void> dysk = obudzony.get_future().share();
  std::set<std::string> pliki{"/a/gone.wav"};
  for (int i = 0; i < 7; ++i) pliki.insert("/nas/" + std::to_string(i));
  const auto jest = [dysk](const std::string& plik) {
    if (!plik.starts_with("/nas")) return false;
    dysk.wait();
    return false;
  };
  EXPECT_THAT(brakujace(pliki, jest), testing::ElementsAre("/a/gone.wav"));
  obudzony.set_value();
  EXPECT_THAT(brakujace(pliki, jest), testing::SizeIs(8));
}

}  // namespace
}  // namespace muravel
