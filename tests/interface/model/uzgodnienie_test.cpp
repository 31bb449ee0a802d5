/*
 * Checks uzgodnij, a three-way merge: it gets the state that both sides started from, then mine,
 * then the other one's, and returns the merged edit with a flag, spor, for a conflict. The first
 * test runs a table of piece lists through it, the second changes single fields on both sides, and
 * the last sets a filled edit against an empty one. Changes that can stand together are joined;
 * where the lists of pieces can't be, the other one's list is expected along with the flag.
 */
#include "interface/model/uzgodnienie.h"

#include "interface/model/projekt_probny.h"
#include "wypelniacz.h"

namespace muravel::interfejs {
namespace {

using Fragmenty = std::vector<Seg>;

TEST(Uzgodnij, CutsOfBothStay) {
  const Fragmenty znane = {{0, 100}, {200, 300}, {400, 500}};
  const Fragmenty zPauza = {{0, 100}, {0, 10, true}, {200, 300}};
  // 50 to 80 lies in both of the first two pieces, so a place in the material alone doesn't tell
  // which of them was cut.
  const Fragmenty dwaRazy = {{0, 100}, {50, 80}, {200, 300}};
  struct Przypadek {
    const char* co;
    Fragmenty moje, cudze;
    std::optional<Fragmenty> razem;  // nothing: the other one's
    // The base for rows that don't name their own as the last value.
    Fragmenty bylo = {{0, 100}, {200, 300}, {400, 500}};
  };
  const Przypadek przypadki[] = {
      {"only I", {{0, 50}}, znane, {{{0, 50}}}},
      {"only the other", znane, {{0, 50}}, {{{0, 50}}}},
      {"in different places",
       {{0, 90}, {200, 300}, {400, 500}},
       {{0, 100}, {400, 500}},
       {{{0, 90}, {400, 500}}}},
      {"overlapping cuts",
       {{0, 60}, {200, 300}, {400, 500}},
       {{0, 20}, {80, 100}, {200, 300}, {400, 500}},
       {{{0, 20}, {200, 300}, {400, 500}}}},
      {"the same pause back",
       {{0, 300}, {400, 500}},
       {{0, 300}, {400, 450}},
       {{{0, 300}, {400, 450}}}},
      {"a split and a cut",
       {{0, 40}, {40, 100}, {200, 300}, {400, 500}},
       {{0, 100}, {200, 300}},
       {{{0, 40}, {40, 100}, {200, 300}}}},
      {"mine reaches on where the other cuts",
       {{0, 120}, {200, 300}, {400, 500}},
       {{0, 70}, {200, 300}, {400, 500}},
       {}},
      {"a silence and a cut",
       {{0, 100}, {0, 10, true}, {200, 300}, {400, 500}},
       {{0, 100}, {400, 500}},
       {{{0, 100}, {0, 10, true}, {400, 500}}}},
      {"a moved piece and a cut",
       {{400, 500}, {0, 100}, {200, 300}},
       {{0, 50}, {200, 300}, {400, 500}},
       {{{400, 500}, {0, 50}, {200, 300}}}},
      {"I have moved what the other cuts",
       {{400, 500}, {0, 100}, {200, 300}},
       {{0, 100}, {200, 300}},
       {}},
      {"each leaves what the other cuts", {{0, 100}}, {{200, 300}, {400, 500}}, {}},
      {"both cut before a pause",
       {{0, 90}, {0, 10, true}, {200, 300}},
       {{0, 80}, {0, 10, true}, {200, 300}},
       {{{0, 80}, {0, 10, true}, {200, 300}}},
       zPauza},
      {"a pause goes, and a cut before it",
       {{0, 100}, {200, 300}},
       {{0, 80}, {0, 10, true}, {200, 300}},
       {{{0, 80}, {200, 300}}},
       zPauza},
      {"something plays twice",
       {{0, 90}, {50, 80}, {200, 300}},
       {{0, 100}, {50, 80}, {200, 250}},
       {{{0, 90}, {50, 80}, {200, 250}}},
       dwaRazy},
      {"both have moved the same",
       {{200, 300}, {400, 500}, {600, 700}, {0, 100}},
       {{200, 300}, {400, 500}, {0, 100}, {600, 700}},
       {},
       {{0, 100}, {200, 300}, {400, 500}, {600, 700}}},
  };
  for (const auto& [co, moje, cudze, razem, bylo] : przypadki) {
    const auto wynik = uzgodnij({.segments = bylo}, {.segments = moje}, {.segments = cudze});
    // In a conflict nothing of my pieces is mixed in: the list has to be the other one's as a
    // whole.
    EXPECT_EQ(wynik.montaz.segments, razem.value_or(cudze)) << co;
    EXPECT_EQ(wynik.spor, !razem) << co;
  }
}

TEST(Uzgodnij, WhatOnlyOneHasChangedIsTakenFromThere) {
  const MontazDto znany{.handMade = {1, 2},
                        .sciezki = {{.trackID = 1, .gain = 1}},
                        .kolory = {{"0", "a"}},
                        .plan = PlanKamerDto{.kamery = {{0, 0}}}};
  MontazDto moj = znany, cudzy = znany;
  moj.playhead = 5;
  moj.handMade = {1, 2, 3};
  moj.sciezki[0].mute = true;
  cudzy.playhead = 9;
  cudzy.handMade = {2};
  cudzy.kolory = {};
  cudzy.plan->kamery = {{0, 1}};
  auto [montaz, spor] = uzgodnij(znany, moj, cudzy);
  EXPECT_FALSE(spor);
  EXPECT_EQ(montaz.playhead, 5);
  EXPECT_EQ(montaz.handMade, (std::vector<std::int64_t>{2, 3}));
  EXPECT_TRUE(montaz.sciezki[0].mute);
  EXPECT_TRUE(montaz.kolory.empty());
  EXPECT_EQ(montaz.plan->kamery, cudzy.plan->kamery);

  // Until here only the other one had changed the cameras. Now each side has a different value for
  // them.
  moj.plan->kamery = {{0, 2}};
  EXPECT_TRUE(uzgodnij(znany, moj, cudzy).spor);
}

// A new field that the merge doesn't know would be lost when two save at once.
TEST(Uzgodnij, EveryFieldThatOnlyOneHasChangedIsKept) {
  MontazDto zmieniony;
  Wypelniacz()(zmieniony);
  for (const auto& [moj, cudzy] :
       {std::pair(zmieniony, MontazDto()), std::pair(MontazDto(), zmieniony)}) {
    // The base is empty too, so whatever the filler has set counts as a change by one side.
    const auto [montaz, spor] = uzgodnij({}, moj, cudzy);
    EXPECT_EQ(montaz, zmieniony);
    EXPECT_FALSE(spor);
  }
}

}  // namespace
}  // namespace muravel::interfejs
