/*
 * Checks how probabilities per frame become a mask and then runs of speech. maska_progowa applies
 * the threshold, a vote of neighbouring frames and the shortest lengths, and biegi lists what is
 * left as half-open ranges. biegi_mowy does the search inside a window of samples and answers in
 * seconds.
 */
#include "cut/ramki.h"

#include <gtest/gtest.h>

#include <random>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using Biegi = std::vector<ZakresRamek>;

const SiatkaRamek setne(160);  // a frame every 0.01 s

TEST(Ramki, ShortPausesCloseBeforeShortIslandsGo) {
  // The limits come from parametry_ciec: with frames of 0.01 s a pause lasts from 20 frames and an
  // island from 35. Order matters in the fifth case: 30 + 5 + 5 = 40 frames survive only because
  // the pause closes before islands are measured.
  const struct {
    const char* co;
    std::vector<float> prob;
    Biegi zostaje;
  } przypadki[] = {
      {"a pause of 19 frames closes", ramki({{1, 50}, {0, 19}, {1, 50}}), {{{0}, {119}}}},
      {"one of 20 stays", ramki({{1, 50}, {0, 20}, {1, 50}}), {{{0}, {50}}, {{70}, {120}}}},
      {"an island of 34 frames goes", ramki({{0, 50}, {1, 34}, {0, 50}}), {}},
      {"one of 35 stays", ramki({{0, 50}, {1, 35}, {0, 50}}), {{{50}, {85}}}},
      {"two short ones join first",
       ramki({{0, 50}, {1, 30}, {0, 5}, {1, 5}, {0, 50}}),
       {{{50}, {90}}}},
      {"a lone frame is outvoted",
       ramki({{0, 50}, {1, 50}, {0, 1}, {1, 50}, {0, 50}, {1, 1}, {0, 9}}),
       {{{50}, {151}}}},
      {"the threshold itself counts", ramki({{0.45f, 40}, {0.4499f, 40}}), {{{0}, {40}}}},
      {"nothing", {}, {}},
  };
  for (const auto& p : przypadki)
    EXPECT_EQ(biegi(maska_progowa(setne, p.prob, parametry_ciec(setne)), 1), p.zostaje) << p.co;
}

TEST(Ramki, MajorityVoteMatchesItsDefinition) {
  std::mt19937 los(7);
  // Lengths of 1 switch off the closing and the removal, so only the threshold and the vote
  // remain.
  const ParametryCiec bez_wygladzania{.najkrotsza_przerwa = 1, .najkrotszy_bieg = 1, .prog = 0.5f};
  for (const int n : {1, 2, 3, 200}) {
    std::vector<float> prob(n);
    for (float& p : prob) p = static_cast<float>(los() % 2);
    Maska oczekiwana;
    for (int i = 0; i < n; ++i) {
      float za = 0;
      // Beyond the ends the outermost frame is repeated. For {1, 0} the first frame counts 1, 1,
      // 1, 0, 0 and wins with 3 of 5; the second has only 2.
      for (int j = i - 2; j <= i + 2; ++j) za += prob[std::clamp(j, 0, n - 1)];
      oczekiwana.push_back(za > 2.5f);
    }
    EXPECT_EQ(maska_progowa(setne, prob, bez_wygladzania), oczekiwana) << n;
  }
}

TEST(Ramki, SpeechIsFoundInsideAWindow) {
  // 48 kHz: 480 samples a frame. Speech from 1 s to 2 s, doubtful before.
  const auto prob = ramki({{0.2f, 100}, {0.9f, 100}, {0, 100}});
  const auto szukaj = [&](std::int64_t od, std::int64_t ku, double prog) {
    return biegi_mowy(
        setne, prob,
        {.gdzie = {{od}, {ku}}, .czestotliwosc = 48000, .prog = prog, .najkrotszy_bieg = 0.15});
  };
  EXPECT_EQ(szukaj(0, 999999, 0.5), (std::vector<Bieg>{{1, 2}}));
  EXPECT_EQ(szukaj(-5, 999999, 0.12), (std::vector<Bieg>{{0, 2}}));
  // A window inside speech cuts the run at its own limits: 60000 / 48000 = 1.25.
  EXPECT_EQ(szukaj(60000, 72000, 0.5), (std::vector<Bieg>{{1.25, 1.5}}));
  EXPECT_EQ(szukaj(60000, 60960, 0.5), std::vector<Bieg>{});  // two frames are too few
  // A window that ends before it starts is empty, not an error.
  EXPECT_EQ(szukaj(72000, 60000, 0.5), std::vector<Bieg>{});
}

}  // namespace
}  // namespace muravel
