/*
 * Checks how words get their times from what a letter recogniser heard. Words become labels, the
 * labels are aligned with frames of 20 ms, and the frames become the start and end of each word.
 * Later steps use the same scores to mark words that nobody seems to have said and to find speech
 * that no word covers. The tests write the scores as a string with one character to a frame, where
 * "_" is the blank.
 */
#include "korund/wyrownanie.h"

#include <gmock/gmock.h>

#include <string_view>

#include "slowo.h"
#include "support/unicode.h"

namespace muravel {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;

// The blank, then the labels 1, 2, …: a space, letters, the event "(laugh)".
constexpr std::string_view klasy = "_ abcdef&";

PakietKorunda pakiet() {
  PakietKorunda pakiet;
  // A label is the position in klasy. It starts at 1 because 0 is the blank, which is no letter.
  for (std::size_t i = 1; i < klasy.size(); ++i) pakiet.alfabet.etykiety[char32_t(klasy[i])] = i;
  pakiet.alfabet.klas = klasy.size();
  // '%' isn't in klasy, so "(tap)" is a known event without a label.
  pakiet.alfabet.zdarzenia = {{"(laugh)", U'&'}, {"(tap)", U'%'}};
  pakiet.alfabet.etykiety_zdarzen = {klasy.find('&')};
  pakiet.ustawienia.slownik = SlownikKorunda::v4;
  return pakiet;
}

// A frame hears the class that stands for it.
SluchCtc slyszane(std::string_view ramki, double start = 0) {
  SluchCtc ctc{start, {ramki.size(), klasy.size()}};
  for (std::size_t i = 0; i < ramki.size(); ++i)
    for (std::size_t k = 0; k < klasy.size(); ++k)
      ctc.logp.wiersz(i)[k] = klasy[k] == ramki[i] ? -0.1f : -5.0f;
  return ctc;
}

std::vector<SlowoToru> slowa(std::initializer_list<const char*> teksty) {
  std::vector<SlowoToru> wynik;
  for (const char* tekst : teksty) wynik.push_back({.tekst = tekst});
  return wynik;
}

auto w_ramkach(double od, double ku) {
  return testing::AllOf(testing::Field(&SlowoToru::start, DoubleNear(od * 0.02, 1e-9)),
                        testing::Field(&SlowoToru::koniec, DoubleNear(ku * 0.02, 1e-9)));
}

// A word whose letters are heard from the first to the last of these frames.
auto litery(double pierwsza, double ostatnia) {
  // A word begins 0.043 s before its first letter and ends 0.05 s after its last one. Letters in
  // frames 10 to 13 give 10 - 2.15 = 7.85 to 14 + 2.5 = 16.5.
  return w_ramkach(pierwsza - 0.043 / 0.02, ostatnia + 1 + 0.05 / 0.02);
}

TEST(Wyrownanie, KnowsTheLettersOfAWord) {
  const PakietKorunda p = pakiet();
  // Capitals count as small letters. The hyphen, the digit, the space and "ż" are left out, the
  // space even though it has a label.
  EXPECT_THAT(etykiety_slowa(p, "Bad-5 ż"), ElementsAre(3, 2, 5));
  // The Polish name is first turned into "(laugh)", whose character '&' has label 8.
  EXPECT_THAT(etykiety_slowa(p, "(Śmiech)"), ElementsAre(8));
  EXPECT_THAT(etykiety_slowa(p, "(stuk)"), IsEmpty());         // known, but not heard
  EXPECT_THAT(etykiety_slowa(p, "eh"), ElementsAre(6, 6, 6));  // "eee"
  EXPECT_THAT(etykiety_slowa(p, "123"), IsEmpty());
}

// "x" was missing once: words like "taxi" got their times without it, "x" itself none.
TEST(Wyrownanie, HearsEveryLetterOfBothLanguages) {
  for (const char* tekst :
       {"thequickbrownfoxjumpsoverthelazydog", "pchnąćwtęłódźjeżalubośmskrzyńfig", "'-"}) {
    PakietKorunda p = pakiet();
    // All letters share label 1, as only the count matters: a letter that got lost would make the
    // list shorter.
    for (const char32_t litera : znaki(tekst)) p.alfabet.etykiety[litera] = 1;
    EXPECT_EQ(etykiety_slowa(p, tekst).size(), znaki(tekst).size()) << tekst;
  }
}

TEST(Wyrownanie, FindsTheFramesOfEveryLabel) {
  const auto ramki = [](std::string_view slychac, const std::vector<std::size_t>& etykiety) {
    return wyrownanie_ctc(slyszane(slychac).logp, etykiety);
  };
  using Ramki = std::vector<RamkiEtykiety>;
  // The pairs are the first and the last frame of a label, both included.
  EXPECT_EQ(ramki("__aab_c_", {2, 3, 4}), (Ramki{{2, 3}, {4, 4}, {6, 6}}));
  EXPECT_EQ(ramki("abc", {2, 3, 4}), (Ramki{{0, 0}, {1, 1}, {2, 2}}));
  // Between equal letters lies at least one blank frame.
  EXPECT_EQ(ramki("aaaa_aa", {2, 2}), (Ramki{{0, 3}, {5, 6}}));
  // The middle frame has to be the blank although "a" is heard there. Two equal labels thus take
  // three frames, which is why "aa" below has no alignment.
  EXPECT_EQ(ramki("aaa", {2, 2}), (Ramki{{0, 0}, {2, 2}}));
  EXPECT_EQ(ramki("aa", {2, 2}), std::nullopt);
  EXPECT_EQ(ramki("a", {2, 3}), std::nullopt);
  // Nothing to align counts as no alignment, not as an empty one.
  EXPECT_EQ(ramki("a", {}), std::nullopt);
  EXPECT_EQ(ramki("", {}), std::nullopt);
}

TEST(Wyrownanie, WordsWithoutLettersShareTheRoomBetweenTheirNeighbours) {
  auto s = slowa({"ab", "1", "2", "3", "cd"});
  wyrownaj_slowa(pakiet(), s,
                 slyszane(std::string(10, '_') + "aabb" + std::string(35, '_') + " cd"));
  // The room lies between the end of "ab", whose last letter is in frame 13, and the start of
  // "cd", whose first letter is in frame 50: 16.5 to 47.85.
  const double od = 14 + 2.5, ku = 50 - 2.15;
  EXPECT_THAT(s, ElementsAre(litery(10, 13), w_ramkach(od, od + (ku - od) / 3),
                             w_ramkach(od, od + (ku - od) / 2), w_ramkach(od, ku), litery(50, 51)));
  EXPECT_TRUE(s[0].wyrownane);
  EXPECT_FALSE(s[1].wyrownane);

  s = slowa({"1", "2"});
  wyrownaj_slowa(pakiet(), s, slyszane("________", 2));
  // No word here has letters, so the room is the whole sound: it starts at 2 s, which is frame
  // 100, and lasts 8 frames.
  EXPECT_THAT(s, ElementsAre(w_ramkach(100, 104), w_ramkach(100, 108)));
}

TEST(Wyrownanie, AWordSplitByAPauseLiesWhereMostOfItsLettersAre) {
  PakietKorunda p = pakiet();
  // The letters lie in three groups: one in frame 0, three in frames 21 to 23 and two in frames 44
  // and 45. With `znaki` the word shrinks to the largest group; without it the word spans all of
  // them.
  const SluchCtc ctc = slyszane("a" + std::string(20, '_') + "bcd" + std::string(20, '_') + "ef_");
  for (const bool znaki : {false, true}) {
    p.ustawienia.znaki = znaki;
    auto s = slowa({"abcdef"});
    wyrownaj_slowa(p, s, ctc);
    EXPECT_THAT(s, ElementsAre(znaki ? litery(21, 23) : litery(0, 45)));
  }
}

TEST(Wyrownanie, SuspectsWordsThatNobodySaid) {
  const SluchCtc ctc =
      slyszane(std::string(50, '_') + "a" + std::string(49, '_') + "ab" + std::string(48, '_'));
  std::vector<float> probki(3 * 16000);
  std::fill_n(probki.begin() + 16000 / 4, 16000 / 4, 0.5f);  // loud from 0.25 to 0.5 s
  // "loud" is cleared by its loudness, "twice" by its two letter frames; the single one of "once"
  // isn't enough. Breaths and events pass although nothing is heard. "beyond" and "far" reach past
  // the end of the sound, where there is nothing to back them.
  std::vector<SlowoToru> s = {{"loud", 0.2, 0.5},       {"quiet", 0.6, 0.9}, {"(wdech)", 0.6, 0.9},
                              {"(laugh)", 0.6, 0.9},    {"once", 0.9, 1.2},  {"twice", 1.9, 2.2},
                              {"beyond", 2.995, 3.005}, {"far", 9, 10}};
  oznacz_podejrzane(pakiet(), s, ctc, probki, -20);
  std::vector<std::string> podejrzane;
  for (const SlowoToru& slowo : s)
    if (slowo.podejrzane) podejrzane.push_back(slowo.tekst);
  EXPECT_THAT(podejrzane, ElementsAre("quiet", "once", "beyond", "far"));
}

TEST(Wyrownanie, GapsAreSpeechThatNoWordCovers) {
  const auto luki = [](const std::string& ramki, const std::vector<SlowoToru>& slowa = {}) {
    std::vector<std::pair<int, int>> wynik;  // in frames
    // The sound starts at 10 s, so the offset must come off before 50 frames a second turn the
    // times back into frames.
    for (const Odcinek& luka : znajdz_luki(pakiet().alfabet, slowa, slyszane(ramki, 10)))
      wynik.emplace_back(std::lround((luka.start - 10) * 50), std::lround((luka.koniec - 10) * 50));
    return wynik;
  };
  // The longest silence that a gap may span is 14 frames; at 15 it falls into two.
  const std::string cisza(15, '_'), dziura(14, '_');
  EXPECT_THAT(luki("ab"), IsEmpty());
  EXPECT_THAT(luki("abc"), ElementsAre(std::pair(0, 3)));
  // Spaces and events aren't speech, so even four of them make no gap.
  EXPECT_THAT(luki("_ & &_&"), IsEmpty());
  // Three letter frames are enough, even far apart: they lie in frames 0, 15 and 30, and the end
  // is one past the last.
  EXPECT_THAT(luki("a" + dziura + "b" + dziura + "c"), ElementsAre(std::pair(0, 31)));
  EXPECT_THAT(luki("abc" + cisza + "abcd"), ElementsAre(std::pair(0, 3), std::pair(18, 22)));
  // Words cover five frames around them.
  EXPECT_THAT(luki(std::string(30, 'a'), {{"a", 10.201, 10.301}}),
              ElementsAre(std::pair(0, 5), std::pair(20, 30)));
}

}  // namespace
}  // namespace muravel
