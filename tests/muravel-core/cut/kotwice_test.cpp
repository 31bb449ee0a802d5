/*
 * Checks how anchors, the places worth cutting at, are found and then chosen. szukaj_kotwic turns
 * words, silences, loudness levels and model probabilities into one set with two lists: what the
 * sound gives and what the model gives. The tests of the choosing functions take hand-made anchors
 * instead, so they don't depend on the search. Times are compared exactly, so many of the numbers
 * are binary fractions such as 0.25 or 3.0625.
 */
#include "cut/kotwice.h"

#include <gmock/gmock.h>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using enum RodzajKotwicy;

// The argument counts samples at 16 kHz: 160 / 16000 = 0.01.
const SiatkaRamek setne(160);  // a frame every 0.01 s

ZnacznikKotwicy kotwica(double czas, RodzajKotwicy rodzaj) { return {{}, czas, rodzaj}; }

auto czasy(const std::vector<ZnacznikKotwicy>& kotwice) {
  std::vector<double> wynik;
  for (const auto& k : kotwice) wynik.push_back(k.czas);
  return wynik;
}

TEST(Kotwice, WordsAndSilencesLeaveLabelledAnchors) {
  const std::vector<Word> slowa{{"Ala", 1, 1.4, 1, 1}, {"ma", 2.5, 2.8, 1, 1}};
  const std::vector<Silence> cisze{{0.25, 0.5}, {2, 2.5}, {3, 3.0625}};
  const auto zbior = szukaj_kotwic({.slowa = slowa, .cisze = cisze, .siatka = setne, .prob = {}});
  // Silence decides where a word ends: «Ala» is given as 1 to 1.4, but its end anchor is at 2,
  // where the next silence begins. An onset lies 0.06 before the end of a silence, yet not before
  // its middle: for 3 to 3.0625 that would be 3.0025, so 3.03125 is expected.
  EXPECT_THAT(zbior.dzwiek,
              ElementsAre(ZnacznikKotwicy{"koniec mowy", 0.25, koniec_slowa},
                          ZnacznikKotwicy{"atak «Ala»", 0.5 - 0.06, atak},
                          ZnacznikKotwicy{"przed «Ala»", 0.5, cisza},
                          ZnacznikKotwicy{"początek «Ala»", 1, slowo},
                          ZnacznikKotwicy{"koniec «Ala»", 2, koniec_slowa},
                          ZnacznikKotwicy{"atak «ma»", 2.5 - 0.06, atak},
                          ZnacznikKotwicy{"początek «ma»", 2.5, slowo},
                          ZnacznikKotwicy{"przed «ma»", 2.5, cisza},
                          ZnacznikKotwicy{"koniec «ma»", 3, koniec_slowa},
                          ZnacznikKotwicy{"atak mowy", 3.03125, atak},  // a short one's middle
                          ZnacznikKotwicy{"koniec ciszy", 3.0625, cisza}));
  EXPECT_THAT(zbior.model, ElementsAre());
}

TEST(Kotwice, ChangesOfLoudnessAndOfTheModelsMind) {
  // 200 levels a second, smoothed over 4. The loud parts are the reference; the dip is too short
  // for an anchor of its own.
  const auto poziomy =
      ramki({{0.001f, 100}, {0.8f, 300}, {0.3f, 50}, {0, 2}, {0.3f, 48}, {0.2f, 100}});
  // The steps are at 1 s and 2 s. Going from 0.2 to 0.6 crosses both 0.3 and 0.5, hence two
  // anchors at 1; falling to 0.4 crosses only 0.5, hence one at 2.
  const auto prob = ramki({{0.2f, 100}, {0.6f, 100}, {0.4f, 100}});
  const auto zbior = szukaj_kotwic({.slowa = {},
                                    .cisze = {},
                                    .siatka = setne,
                                    .prob = prob,
                                    .poziomy = poziomy,
                                    .poziomow_na_sekunde = 200});
  // The levels step at 0.5, 2, 2.25, 2.26 and 2.5 s. The anchors come 0.01 to 0.015 s later, as
  // the smoothed level follows with a delay.
  EXPECT_THAT(zbior.dzwiek, ElementsAre(ZnacznikKotwicy{"cisza", 0, dzwiek_cisza},
                                        ZnacznikKotwicy{"głośny dźwięk", 0.51, dzwiek_glosny},
                                        ZnacznikKotwicy{"dźwięk", 2.015, dzwiek},
                                        ZnacznikKotwicy{"dźwięk", 2.27, dzwiek},
                                        ZnacznikKotwicy{"cichy dźwięk", 2.515, dzwiek_cichy}));
  EXPECT_THAT(zbior.model, ElementsAre(ZnacznikKotwicy{"model 0.3", 1, model},
                                       ZnacznikKotwicy{"model 0.5", 1, model},
                                       ZnacznikKotwicy{"model 0.5", 2, model}));
  // Seven levels are 0.035 s of sound, too little for an anchor.
  EXPECT_THAT(szukaj_kotwic({.slowa = {},
                             .cisze = {},
                             .siatka = setne,
                             .prob = {},
                             .poziomy = std::span(poziomy).first(7),
                             .poziomow_na_sekunde = 200})
                  .dzwiek,
              ElementsAre());
}

TEST(Kotwice, RungsAreTheNearestAndNeverCrowd) {
  const ZbiorKotwic zbior{
      .dzwiek = {kotwica(1, slowo), kotwica(2, slowo), kotwica(2.05, koniec_slowa),
                 kotwica(3, dzwiek_cichy), kotwica(3.05, slowo), kotwica(3.1, dzwiek),
                 kotwica(5.01, slowo), kotwica(6, slowo), kotwica(9, slowo)},
      .model = {kotwica(2.1, model), kotwica(4, model), kotwica(4.2, model), kotwica(4.25, model),
                kotwica(7, model)}};
  const auto szczeble = [&](std::size_t ile, OknoCzasu okno = {0, 8}) {
    return czasy(szczeble_kotwic(zbior, 5, okno, ile));
  };
  // Of neighbours 0.05 apart one stays, and not simply the nearest to 5: the word at 3.05 beats
  // the plain sound at 3.1, and the word's end at 2.05 beats the model's 2.1. 5.01 is too close to
  // the starting point, and 9 lies outside the window.
  EXPECT_THAT(szczeble(99), ElementsAre(1, 2.05, 3.05, 4, 4.25, 6, 7));
  // The count holds for each side of 5 separately, so 2 gives four rungs.
  EXPECT_THAT(szczeble(2), ElementsAre(4, 4.25, 6, 7));
  // Both ends of the window belong to it. With 4 outside, 4.2 has no neighbour before it and
  // stays, and now 4.25 is the one that crowds.
  EXPECT_THAT(szczeble(99, {4.2, 6}), ElementsAre(4.2, 6));
  EXPECT_THAT(szczeble(0), ElementsAre());
}

TEST(Kotwice, TheWantedKindWinsOverTheNearer) {
  const ZbiorKotwic zbior{.dzwiek = {kotwica(1, koniec_slowa), kotwica(1.25, dzwiek_cisza),
                                     kotwica(1.5, atak), kotwica(1.75, slowo)},
                          .model = {kotwica(1.7, model), kotwica(4, model), kotwica(5, model)}};
  const auto najblizsza = [&](double czas, double odleglosc, Pierwszenstwo wg) {
    // The result points into the set, or is null when nothing is within reach; -1 stands for that,
    // as no anchor here has a negative time.
    const auto* k = najblizsza_kotwica(zbior, czas, odleglosc, wg);
    return k ? k->czas : -1;
  };
  using enum Pierwszenstwo;
  // The model has an anchor at exactly 1.7, but those of the sound go first.
  EXPECT_EQ(najblizsza(1.7, 1, grup), 1.75);
  EXPECT_EQ(najblizsza(1.7, 1, rodzajow), 1.25);  // the same rank as at 1, but nearer
  EXPECT_EQ(najblizsza(1.7, 1, od_ataku), 1.5);
  EXPECT_EQ(najblizsza(1.625, 0.125, grup), 1.5);  // both ends count, the earlier of equals wins
  EXPECT_EQ(najblizsza(4.5, 1, grup), 4);          // the model's only where nothing else is
  EXPECT_EQ(najblizsza(3, 0.5, grup), -1);

  // Without ranking by kind the groups decide. With it, only side 0 prefers onsets; an unknown
  // side counts like side 1.
  EXPECT_EQ(pierwszenstwo(false, 0), grup);
  EXPECT_EQ(pierwszenstwo(true, 0), od_ataku);
  EXPECT_EQ(pierwszenstwo(true, 1), rodzajow);
  EXPECT_EQ(pierwszenstwo(true, {}), rodzajow);
}

TEST(Kotwice, TheQuietestOfAWindow) {
  // The kind goes before the distance, and the distance to the target decides between equal kinds.
  // In the first two cases 1.2 and 1.4 rank alike, so the target 1.45 picks 1.4 and the target 1
  // picks 1.2, although a lesser kind lies at 1 itself. Words and onsets don't count at all, and a
  // reversed window holds nothing.
  const struct {
    std::vector<ZnacznikKotwicy> kotwice;
    OknoCzasu okno;
    double cel, wynik;
  } przypadki[] = {
      {{kotwica(1, dzwiek_cichszy), kotwica(1.2, cisza), kotwica(1.4, koniec_slowa)},
       {0.9, 1.5},
       1.45,
       1.4},
      {{kotwica(1, dzwiek_cichszy), kotwica(1.2, cisza), kotwica(1.4, koniec_slowa)},
       {0.9, 1.5},
       1,
       1.2},
      {{kotwica(1, dzwiek_cichutki), kotwica(2, dzwiek_cichutki)}, {1, 2}, 1.5, 1},
      {{kotwica(1, slowo), kotwica(1.1, atak)}, {0, 2}, 1, -1},
      {{kotwica(1, slowo), kotwica(1.1, model)}, {0, 2}, 1, 1.1},
      {{kotwica(1, cisza)}, {2, 0}, 1, -1},
      {{}, {0, 2}, 1, -1},
  };
  for (const auto& p : przypadki) {
    const auto* k = pierwszy_w_oknie(p.kotwice, p.okno, p.cel);
    // The index names the failed case.
    EXPECT_EQ(k ? k->czas : -1, p.wynik) << &p - przypadki;
  }
}

}  // namespace
}  // namespace muravel
