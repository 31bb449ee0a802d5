/*
 * Checks where words are really heard, given their rough times and the silences. zasiegi trims
 * each word at silences, moves it out when silence covers it, and keeps the words in order without
 * overlaps. The fixed cases show one rule each, and random ones check the order.
 */
#include "cut/zasiegi.h"

#include <gtest/gtest.h>

#include <random>

namespace muravel {
namespace {

std::vector<Zasieg> slyszane(const std::vector<Zasieg>& slowa, const std::vector<Silence>& cisze) {
  std::vector<Word> lista;
  // Only the times matter here, so all words share one text.
  for (const Zasieg& slowo : slowa) lista.push_back({"a", slowo.start, slowo.end, 1, 1});
  return zasiegi(lista, cisze);
}

TEST(Zasiegi, AWordIsHeardOutsideSilence) {
  // The numbers show the limits: a word is cut to 2 s, a remainder of 0.05 next to a silence is
  // dropped, and one of 0.1 stays. A covered word moves behind the silence and lasts at least
  // 0.08; a later silence may stretch it, but to 0.24 at most.
  const struct {
    const char* co;
    Zasieg slowo;
    std::vector<Silence> cisze;
    Zasieg slyszane;
  } przypadki[] = {
      {"no silence", {1, 2}, {}, {1, 2}},
      {"too long a word", {1, 6}, {}, {1, 3}},
      {"begins in silence", {1, 2}, {{0.5, 1.5}}, {1.5, 2}},
      {"begins just before silence", {1, 2}, {{1.05, 1.25}}, {1.25, 2}},
      {"silence in the middle stays", {1, 2}, {{1.1, 1.5}}, {1, 2}},
      {"ends in silence", {1, 2}, {{1.5, 3}}, {1, 1.5}},
      {"ends just after silence", {1, 2}, {{1.5, 1.95}}, {1, 1.5}},
      {"both", {1, 3}, {{0, 1.5}, {2, 2.5}, {2.5, 4}}, {1.5, 2}},
      {"covered: heard right after", {1, 1.25}, {{0.75, 1.5}}, {1.5, 1.58}},
      {"covered, more silence later", {1, 1.25}, {{0.75, 1.5}, {1.625, 2}}, {1.5, 1.625}},
      {"covered, much later", {1, 1.25}, {{0.75, 1.5}, {5, 6}}, {1.5, 1.74}},
      {"covered by too long a silence", {1, 1.25}, {{0.5, 3}}, {1, 1.08}},
  };
  for (const auto& p : przypadki) {
    const auto wynik = slyszane({p.slowo}, p.cisze);
    ASSERT_EQ(wynik.size(), 1u);
    // Allows for rounding in sums such as 1.5 + 0.08.
    EXPECT_DOUBLE_EQ(wynik[0].start, p.slyszane.start) << p.co;
    EXPECT_DOUBLE_EQ(wynik[0].end, p.slyszane.end) << p.co;
  }
}

// It was struck out from the start, and nothing brought it back.
TEST(Zasiegi, TheLastWordStaysInsideTheRecording) {
  const std::vector<Word> slowa{{"a", 1, 1.25, 1, 1}};
  const std::vector<Silence> cisze{{0.75, 1.5}};
  // The silence lasts until the end of the recording, so there is no sound to move to and the word
  // keeps its start. With half a second more it moves to 1.5.
  EXPECT_EQ(zasiegi(slowa, cisze, 1.5), (std::vector<Zasieg>{{1, 1.08}}));
  EXPECT_EQ(zasiegi(slowa, cisze, 2), (std::vector<Zasieg>{{1.5, 1.58}}));
}

TEST(Zasiegi, WordsFollowEachOther) {
  // Words without a time of their own all begin at one moment.
  EXPECT_EQ(slyszane({{1, 1.5}, {1.25, 1.75}, {1.25, 1.3}}, {}),
            (std::vector<Zasieg>{{1, 1.5}, {1.5, 1.75}, {1.75, 1.75 + 0.01}}));

  std::mt19937 los(5);
  const auto krok = [&] { return static_cast<double>(los() % 1000) / 1000; };
  for (int proba = 0; proba < 500; ++proba) {
    std::vector<Zasieg> slowa;
    std::vector<Silence> cisze;
    // A step may be 0, so words may share a start, and most lengths make them overlap.
    for (double t = 0; t < 10; t += krok()) slowa.push_back({t, t + krok()});
    // Each silence starts from the end of the last one, so they are sorted and don't overlap.
    for (double t = krok(); t < 10; t = cisze.back().end + krok()) cisze.push_back({t, t + krok()});
    const auto wynik = slyszane(slowa, cisze);
    ASSERT_EQ(wynik.size(), slowa.size());
    for (std::size_t i = 0; i < wynik.size(); ++i) {
      ASSERT_LE(wynik[i].start, wynik[i].end);
      ASSERT_TRUE(i == 0 || wynik[i - 1].end <= wynik[i].start);
    }
  }
}

}  // namespace
}  // namespace muravel
