#include "review/odsluch.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

// 1000 samples a second: a quarter of a second on each side of a junction decides.
StatystykiOdsluchu statystyki(std::vector<ParaProbek> uslyszane, std::vector<Seg> segmenty,
                              std::vector<Cut> cuts = {}) {
  ReviewLog dziennik;
  dziennik.heard = std::move(uslyszane);
  return statystyki_odsluchu(dziennik, segmenty, cuts, 0.5, 1000);
}

TEST(Odsluch, CoverageIsTheHeardShareOfWhatStays) {
  const std::vector<Seg> segmenty{{0, 1000}, {2000, 3000}};
  // Listened to twice in the middle, and to something removed.
  const auto s = statystyki({{500, 1500}, {250, 750}, {2900, 9000}}, segmenty);
  EXPECT_EQ(s.coverage, 0.425);
  EXPECT_EQ(s.heard_seconds, 0.85);
  EXPECT_EQ(s.kept_seconds, 2);
  EXPECT_EQ(statystyki({{0, 9}}, {{5, 5}}).coverage, 0);
  EXPECT_EQ(statystyki({{0, 9}}, {}).junctions, 0);
}

TEST(Odsluch, AJunctionIsHeardOnBothSides) {
  const std::vector<Seg> segmenty{{0, 1000}, {2000, 2100}, {3000, 4000}, {5000, 6000}};
  EXPECT_EQ(statystyki({{775, 1000}, {2000, 2100}, {3000, 3225}}, segmenty).junctions_heard_mask,
            "110");
  EXPECT_EQ(statystyki({{776, 1000}, {2011, 2100}, {3000, 3225}}, segmenty).junctions_heard_mask,
            "000");

  // Cuts that the analysis itself doubted; the last lies too far from any junction.
  const auto s =
      statystyki({{0, 2100}}, segmenty, {{1.25, 2, 0, 0.4}, {2.1, 3, 0, 0.5}, {4.26, 5, 0, 0.1}});
  EXPECT_EQ(s.junctions, 3);
  EXPECT_EQ(s.junctions_heard, 1);
  EXPECT_EQ(s.uncertain, 1);
  EXPECT_EQ(s.uncertain_heard, 1);
}

}  // namespace
}  // namespace muravel
