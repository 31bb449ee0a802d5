#include "project/podreczne.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

TEST(PodreczneProjektow, AThirdProjectDrivesOutTheOthers) {
  PodreczneProjektow<int> podreczne;
  const auto wstaw = [&](const char* id, int x) {
    podreczne.wstaw(id, std::make_shared<const int>(x));
  };
  const auto jest = [&](const char* id) { return podreczne.znajdz(id) != nullptr; };
  wstaw("a", 1);
  wstaw("b", 2);
  const auto a = podreczne.znajdz("a");
  EXPECT_TRUE(jest("b"));
  wstaw("c", 3);
  EXPECT_TRUE(jest("c") && !jest("a") && !jest("b"));
  EXPECT_EQ(*a, 1);  // whoever holds it keeps it
  wstaw("a", 4);
  wstaw("a", 5);  // replaced beside another: only this one stays
  EXPECT_EQ(*podreczne.znajdz("a"), 5);
  EXPECT_FALSE(jest("c"));
  podreczne.usun("a");
  EXPECT_FALSE(jest("a"));
}

}  // namespace
}  // namespace muravel
