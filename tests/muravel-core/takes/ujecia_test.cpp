/*
 * Checks three steps from a transcript to repeated takes: timed words are parted into utterances,
 * utterances that attempt one sentence are grouped, and two strings get a measure of likeness.
 * Words and silences go through the first helper, while the second builds utterances straight from
 * texts and start times, so grouping is tested without the parting. Groups come back as indices
 * into the list that was passed in.
 */
#include "takes/ujecia.h"

#include <gmock/gmock.h>

#include <numeric>

namespace muravel {
namespace {

std::vector<Utterance> wypowiedzi(std::vector<Word> slowa, std::vector<Silence> cisze = {}) {
  return wypowiedzi_ze_slow(slowa, cisze);
}

TEST(Ujecia, SilencesPartWordsIntoUtterances) {
  const std::vector<Word> slowa{
      {"Ala", 0, 0.4, 0.91234, 0.70006}, {"ma", 0.5, 0.8, 0.8, 0.75}, {"kota", 2.1, 2.1, 1, 1}};
  // Two silences fall into the one gap between 0.8 and 2.1 and still make a single break. The
  // silence from 3 to 4 follows the last word and adds no empty utterance.
  const auto wynik = wypowiedzi(slowa, {{1, 1.2}, {1.5, 2}, {3, 4}});
  ASSERT_EQ(wynik.size(), 2u);
  Utterance pierwsza;
  pierwsza.start = 0;
  pierwsza.end = 0.8;
  pierwsza.text = "Ala ma";
  pierwsza.tokens = {"ala", "ma"};
  pierwsza.nWords = 2;
  // Confidences are rounded to four decimals: (0.91234 + 0.8) / 2 = 0.85617 becomes 0.8562, and
  // the lowest, 0.70006, becomes 0.7001.
  pierwsza.meanConf = 0.8562;
  pierwsza.minConf = 0.7001;
  EXPECT_EQ(wynik[0], pierwsza);
  EXPECT_EQ(wynik[1].start, 2.1);
  // The word starts and ends at 2.1, so the utterance is given 0.01 s to keep it from being empty.
  EXPECT_EQ(wynik[1].end, 2.1 + 0.01);

  EXPECT_EQ(wypowiedzi(slowa, {{0.7, 2}})[0].end, 0.7);  // it began inside the last word
  EXPECT_EQ(wypowiedzi(slowa, {{0.45, 0.65}})[0].end, 0.8);  // the last word began inside it
  EXPECT_EQ(wypowiedzi(slowa).size(), 1u);
  EXPECT_EQ(wypowiedzi({}, {{1, 2}}).size(), 0u);
}

TEST(Ujecia, TokensAreLettersOrDigits) {
  const struct {
    std::string slowo;
    std::vector<std::string> tokeny;
  } przypadki[] = {
      {"Don’t stop-2x", {"don't", "stop", "2", "x"}},
      {"żółw", {"w"}},
      {"İki", {"i", "ki"}},
      {"…", {}},
  };
  for (const auto& p : przypadki)
    EXPECT_EQ(wypowiedzi({{p.slowo, 0, 1, 1, 1}})[0].tokens, p.tokeny) << p.slowo;
}

// Every utterance lasts a second; `poczatki` says when each begins.
auto grupy(const std::vector<std::string>& teksty, std::vector<double> poczatki = {}) {
  if (poczatki.empty()) {
    poczatki.resize(teksty.size());
    std::iota(poczatki.begin(), poczatki.end(), 0);
  }
  std::vector<Utterance> lista(teksty.size());
  for (std::size_t i = 0; i < teksty.size(); ++i) {
    lista[i].start = poczatki[i];
    lista[i].end = poczatki[i] + 1;
    lista[i].tokens = {teksty[i]};
  }
  return grupy_ujec(lista);
}

TEST(Ujecia, AttemptsAtOneSentenceBelongTogether) {
  using Grupy = std::vector<std::vector<std::uint64_t>>;
  EXPECT_EQ(grupy({"abcd", "zzzz", "abcx"}), (Grupy{{0, 2}, {1}}));
  EXPECT_EQ(grupy({"abc", "abc"}), (Grupy{{0}, {1}}));  // too short to tell
  // The first ends at 1, so the pause is 45 s here and still joins them; at 46.1 it is 45.1 s and
  // parts them.
  EXPECT_EQ(grupy({"abcd", "abcd"}, {0, 46}), (Grupy{{0, 1}}));
  EXPECT_EQ(grupy({"abcd", "abcd"}, {0, 46.1}), (Grupy{{0}, {1}}));
  // The seventh before is out of reach, except through another attempt.
  EXPECT_EQ(grupy({"abcd", "1", "2", "3", "4", "5", "6", "abcd"}).size(), 8u);
  // Index 7 reaches 3, four places back, and 3 reaches 0, so all three share a group.
  EXPECT_EQ(grupy({"abcd", "1", "2", "abcd", "4", "5", "6", "abcd"}).front(),
            (std::vector<std::uint64_t>{0, 3, 7}));
  // In time order, whatever the order of the list.
  EXPECT_EQ(grupy({"abcd", "zzzz", "abcd"}, {5, 3, 1}), (Grupy{{2, 0}, {1}}));
}

// The expected values are those of Python's difflib.SequenceMatcher without its junk heuristic.
TEST(Ujecia, SimilarityIsThatOfMatchingBlocks) {
  // The ratio is twice the matched characters over both lengths: "abcd" and "bcde" share "bcd",
  // which gives 2 * 3 / 8 = 0.75.
  const struct {
    std::string a, b;
    double podobienstwo;
  } przypadki[] = {
      {"", "", 1},
      {"", "abc", 0},
      {"tide", "diet", 0.25},
      {"abcd", "bcde", 0.75},
      {"aaaa", "aa", 0.6666666666666666},
      {"abab", "baba", 0.75},
      {"qabxcd", "abycdf", 0.6666666666666666},
      {"xabcyabcz", "abcabc", 0.8},
      {"the quick brown fox jumps", "the brown quick fox jumped over", 0.6428571428571429},
      {"so today we talk about cameras", "today we will talk about lenses and cameras",
       0.7397260273972602},
  };
  for (const auto& [a, b, podobienstwo] : przypadki)
    EXPECT_EQ(podobienstwo_sekwencji(a, b), podobienstwo) << a << " | " << b;
}

}  // namespace
}  // namespace muravel
