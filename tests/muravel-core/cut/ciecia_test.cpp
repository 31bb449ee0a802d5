/*
 * Turns speech probabilities per frame into the ranges of samples to keep, and works out related
 * values: how much to remove, where to split long utterances and how sure a cut is. The tests
 * describe probabilities as runs of equal frames and set the optional inputs of one material step
 * by step, so that each rule shows as a change in the ranges. A last test throws random input at
 * the whole and checks only the order and bounds of the result.
 */
#include "cut/ciecia.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

const SiatkaRamek setne(160);  // a frame every 0.01 s

// At 16 kHz a frame has 160 samples.
MaterialCiec material(std::span<const float> prob) {
  return {.siatka = setne, .prob = prob, .czestotliwosc = 16000};
}

Utterance wypowiedz(double start, double end) {
  Utterance wynik;
  wynik.start = start;
  wynik.end = end;
  return wynik;
}

// In frames, to be read beside the probabilities.
std::vector<std::pair<int, int>> zostaje(const MaterialCiec& material) {
  std::vector<std::pair<int, int>> wynik;
  // Whole division drops any shift smaller than a frame, so tests of corrections compare samples
  // instead.
  for (const Seg& seg : policz_ciecia(material)) wynik.emplace_back(seg.r0 / 160, seg.r1 / 160);
  return wynik;
}
using Ramki = std::vector<std::pair<int, int>>;

TEST(Ciecia, KeptRunsBecomeRangesOfSamples) {
  // A probability of 0.5 is just enough by default. At 48000 Hz a frame has 480 samples, so 100
  // frames make 48000.
  const auto prob = ramki({{0.5f, 100}, {0, 100}, {0.9f, 100}});
  auto m = material(prob);
  m.czestotliwosc = 48000;
  EXPECT_EQ(policz_ciecia(m), (std::vector<Seg>{{0, 48000}, {96000, 144000}}));
  m.przesuniecie_ms = 7.5;  // 360 samples later, but never past the end
  EXPECT_EQ(policz_ciecia(m), (std::vector<Seg>{{360, 48360}, {96360, 144000}}));
  m.przesuniecie_ms = 0;
  m.prog = 0.6f;
  EXPECT_EQ(policz_ciecia(m), (std::vector<Seg>{{96000, 144000}}));
  EXPECT_EQ(policz_ciecia(material({})), std::vector<Seg>{});
}

// A correction below the first frame used to give a negative start, and the range was lost.
TEST(Ciecia, CorrectionsMoveEdgesButNotOutOfTheRecording) {
  const auto prob = ramki({{1, 100}, {0, 100}, {1, 100}});
  std::vector<float> poprawki(300);
  // Corrections are in frames and count at the first and last frame of a run. The end at 16000
  // moves by 2.5 * 160 to 16400, and the start at 32000 goes back by 160. The outer two would
  // leave the recording and stop at its edges.
  poprawki[0] = -5;
  poprawki[99] = 2.5f;
  poprawki[200] = -1;
  poprawki[299] = 7;
  auto m = material(prob);
  m.poprawki = poprawki;
  EXPECT_EQ(policz_ciecia(m), (std::vector<Seg>{{0, 16400}, {31840, 48000}}));
  // The material only views this vector, so the change counts without setting it again. A start
  // moved 120 frames on would pass the range's end, 100 frames away, and the edge stays where it
  // was.
  poprawki[200] = 120;  // past the end of its own range
  EXPECT_EQ(policz_ciecia(m), (std::vector<Seg>{{0, 16400}, {32000, 48000}}));
}

TEST(Ciecia, EarlierTakesGoWhenLittleOfThemIsLeft) {
  // Three takes of one second; of the first two 40 and 41 frames are kept.
  const auto prob = ramki({{1, 40}, {0, 60}, {1, 41}, {0, 59}, {1, 40}, {0, 60}});
  const std::vector wypowiedzi{wypowiedz(0, 1), wypowiedz(1, 2), wypowiedz(2, 3)};
  const std::vector<std::vector<std::uint64_t>> grupy{{0, 1, 2}};
  auto m = material(prob);
  m.wypowiedzi = wypowiedzi;
  EXPECT_EQ(zostaje(m), (Ramki{{0, 40}, {100, 141}, {200, 240}}));
  // With the groups set, an earlier take needs more than 40 of its 100 frames: 40 go and 41 stay.
  // The last take keeps its 40, as it has none after it.
  m.grupy_ujec = grupy;
  EXPECT_EQ(zostaje(m), (Ramki{{100, 141}, {200, 240}}));
  // Once there is a budget, even of 0, the rule for takes no longer applies.
  m.budzet = 0;
  EXPECT_EQ(zostaje(m), (Ramki{{0, 40}, {100, 141}, {200, 240}}));
}

TEST(Ciecia, FreeroamRemovesTheWeakestShare) {
  const auto prob =
      ramki({{0.8f, 50}, {0, 50}, {0.6f, 50}, {0, 50}, {0.6f, 50}, {0, 150}, {0.9f, 50}});
  // The one in silence has nothing to remove and doesn't count.
  const std::vector wypowiedzi{wypowiedz(0, 0.5), wypowiedz(1, 1.5), wypowiedz(2, 2.5),
                               wypowiedz(3, 3.5), wypowiedz(4, 4.5)};
  auto m = material(prob);
  m.wypowiedzi = wypowiedzi;
  const std::pair<int, int> a{0, 50}, b{100, 150}, c{200, 250}, d{400, 450};
  const auto przy = [&](double budzet) {
    m.budzet = budzet;
    return zostaje(m);
  };
  EXPECT_EQ(przy(0.2), (Ramki{a, c, d}));  // a fifth of four is one; of equals the earlier
  // The share is rounded to whole utterances: 0.37 of four is 1.48 and removes one, 0.38 is 1.52
  // and removes two. Shares above one remove everything, and negative ones nothing.
  EXPECT_EQ(przy(0.37), (Ramki{a, c, d}));
  EXPECT_EQ(przy(0.38), (Ramki{a, d}));
  EXPECT_EQ(przy(3), Ramki{});
  EXPECT_EQ(przy(-1), (Ramki{a, b, c, d}));

  // The lowest rank goes first. The 0 belongs to the silent utterance, which doesn't count, so d
  // with its 1 is removed. A ranking of the wrong length is ignored and the probabilities decide
  // again.
  const std::vector<double> ranking{5, 4, 3, 0, 1}, za_krotki{1};
  m.ranking = ranking;
  EXPECT_EQ(przy(0.2), (Ramki{a, b, c}));
  m.ranking = za_krotki;
  EXPECT_EQ(przy(0.2), (Ramki{a, c, d}));
}

TEST(Ciecia, BudgetFollowsTheHead) {
  const auto prob = ramki({{1, 300}, {0, 100}});
  const std::vector wypowiedzi{wypowiedz(0, 1), wypowiedz(1, 2), wypowiedz(2, 3), wypowiedz(3, 4)};
  using Zostaje = std::vector<std::optional<double>>;
  const auto budzet = [&](const Zostaje& zostaje, double sila) {
    return budzet_z_glowicy(setne, prob, wypowiedzi, zostaje, sila);
  };
  // The budget is the mean of what the head would remove: 0.5 and 0.2, and nothing where it gives
  // no value, over the three utterances that still have speech.
  EXPECT_NEAR(budzet({0.5, 0.8, {}, 0.1}, 0), 0.7 / 3, 1e-12);  // the last one is gone already
  // NaN counts as no value. The strength is added to the log-odds of removal, so log(3) triples
  // odds of 1 to 3, which makes 0.5 into 0.75.
  EXPECT_NEAR(budzet({0.5, NAN, {}, 0.1}, std::log(3)), 0.75 / 3, 1e-12);
  // Removing everything is capped at 0.6, and a list that doesn't match the utterances gives 0.
  EXPECT_EQ(budzet({0, 0, 0, 0}, 0), 0.6);
  EXPECT_EQ(budzet({0.5}, 0), 0);
}

TEST(Ciecia, LongUtterancesSplitAtInnerPauses) {
  const auto prob = ramki({{0, 30}, {1, 70}, {0, 40}, {1, 100}, {0, 30}, {1, 100}, {0, 30}});
  auto dluga = wypowiedz(0, 4);
  dluga.text = "caly tekst";
  const auto krotka = wypowiedz(1, 2);
  const auto czesci = ciecia_freeroam(setne, prob, std::vector{krotka, dluga}, 1);
  ASSERT_EQ(czesci.size(), 4u);
  EXPECT_EQ(czesci[0], krotka);
  // The pauses at frames 100 to 140 and 240 to 270 are split in their middles, 1.2 and 2.55 s.
  // Silence at the outer ends makes no split. krotka stays whole and first, since the order of the
  // input is kept.
  const double granice[] = {0, 1.2, 2.55, 4};
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(czesci[i + 1].start, granice[i]);
    EXPECT_EQ(czesci[i + 1].end, granice[i + 1]);
    EXPECT_EQ(czesci[i + 1].text, dluga.text);
  }
  EXPECT_EQ(ciecia_freeroam(setne, {}, std::vector{dluga}, 1), std::vector{dluga});
}

TEST(Ciecia, AJunctionIsAsSureAsItsWeakerSide) {
  const auto prob = ramki({{0.9f, 50}, {0.1f, 30}, {0.2f, 20}, {0.8f, 50}, {0.9f, 50}});
  // Before the cut the probability falls from 0.9 to 0.1, and after it rises from 0.2 to 0.8. The
  // smaller step, 0.6, is the answer.
  EXPECT_NEAR(pewnosc_styku(setne, prob, 0.5, 1), 0.6, 1e-6);
  EXPECT_NEAR(pewnosc_styku(setne, prob, 0.5, 0.5), 0, 1e-6);  // no rise there
  // At 0 there is no frame before and at 2 none after, while 1e300 would overflow a frame index.
  for (const double poza : {0.0, -3.0, 2.0, 1e300})
    EXPECT_EQ(pewnosc_styku(setne, prob, poza, 1), 0);

  const std::vector<Seg> zakresy{{0, 8000}, {16000, 24000}, {24000, 32000}};
  const auto ciecia = lista_ciec(setne, zakresy, prob, 16000);
  // Each pair of neighbours gives an entry, even the last two ranges, which touch. A single range
  // has none.
  ASSERT_EQ(ciecia.size(), 2u);
  EXPECT_EQ(ciecia[0], (Cut{0.5, 1, 0.5, pewnosc_styku(setne, prob, 0.5, 1)}));
  EXPECT_EQ(lista_ciec(setne, std::span(zakresy).first(1), prob, 16000), std::vector<Cut>{});
}

TEST(Ciecia, RangesAreOrderedAndApartWhateverTheModelsSay) {
  // The fixed seed gives the same cases on every run, and proba in the messages tells which one
  // failed.
  std::mt19937 los(1);
  const auto od_do = [&](double a, double b) { return std::uniform_real_distribution(a, b)(los); };
  for (int proba = 0; proba < 3000; ++proba) {
    std::vector<float> prob, poprawki;
    for (int bieg = 0; bieg < 20; ++bieg)
      prob.insert(prob.end(), los() % 90, static_cast<float>(od_do(0, 1)));
    for (std::size_t i = 0; i < prob.size(); ++i)
      poprawki.push_back(static_cast<float>(od_do(-60, 60)));
    std::vector<Utterance> wypowiedzi;
    std::vector<std::vector<std::uint64_t>> grupy(3);
    for (std::uint64_t i = 0; i < 9; ++i) {
      // Utterances may start before the recording, end after it and overlap, and a group of takes
      // may be empty.
      const double start = od_do(-1, 12);
      wypowiedzi.push_back(wypowiedz(start, start + od_do(0, 3)));
      grupy[los() % 3].push_back(i);
    }
    auto m = material(prob);
    if (proba % 2) m.budzet = 0.2;
    m.czestotliwosc = 44100;
    m.przesuniecie_ms = od_do(-50, 50);
    m.wypowiedzi = wypowiedzi;
    m.grupy_ujec = grupy;
    if (proba % 3) m.poprawki = poprawki;

    std::int64_t poprzedni = 0;
    for (const Seg& seg : policz_ciecia(m)) {
      ASSERT_LE(poprzedni, seg.r0) << proba;
      ASSERT_LT(seg.r0, seg.r1) << proba;
      poprzedni = seg.r1;
    }
    // At 44100 Hz a frame of 0.01 s has 441 samples, so this is the end of the recording.
    ASSERT_LE(poprzedni, static_cast<std::int64_t>(prob.size()) * 441) << proba;
  }
}

}  // namespace
}  // namespace muravel
