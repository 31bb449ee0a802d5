/*
 * Tests the questions an editor asks about a project's speech: where it runs, how good a junction
 * is, which anchors lie near and how far edges may move. The fixture makes a project and puts its
 * id before the arguments of each question. Positions go in as samples or seconds, depending on
 * the question, and the sample project has 1000 samples to a second. Applying a finished slack map
 * needs no project, so that test stands outside the fixture.
 */
#include <gmock/gmock.h>

#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Narzedzia : public testing::Test {
 protected:
  // F can't be deduced, so callers name it; the result type comes from F::Wynik.
  template <class F, class... A>
  typename F::Wynik zapytaj(const A&... argumenty) {
    return zawolaj<F>(id_, argumenty...);
  }

  // The fixture is built anew for each test, so no two tests share a project.
  const IdProjektu id_{probny_projekt()};
};

TEST_F(Narzedzia, FindSpeechInARange) {
  const auto biegi = [&](std::int64_t od, std::int64_t ku, double prog) {
    return zapytaj<funkcje::biegi_mowy>(SzukaneBiegi{od, ku, prog, 0.12});
  };
  EXPECT_THAT(biegi(0, 10'000, 0.5), ElementsAre(Bieg{1, 4}, Bieg{6, 9}));
  // The range is in samples and the answer in seconds: from 2000 on, the run 1 to 4 is cut to 2 to
  // 4. No probability reaches the 1.1 below.
  EXPECT_THAT(biegi(2000, 5000, 0.5), ElementsAre(Bieg{2, 4}));
  EXPECT_THAT(biegi(0, 10'000, 1.1), IsEmpty());
}

TEST_F(Narzedzia, JudgeAJunction) {
  const auto pewnosc = [&](std::int64_t a, std::int64_t b) {
    return zapytaj<funkcje::pewnosc_nowego_styku>(ParaProbek{a, b}).value();
  };
  EXPECT_NEAR(pewnosc(4000, 6000), 0.8, 0.01);
  // A junction that would go back in time gets 0 instead of an error.
  EXPECT_EQ(pewnosc(6000, 4000), 0);
}

TEST_F(Narzedzia, FindAnchors) {
  // The anchor at 4 is 0.1 away, within the 0.5 allowed. Around 2.5 there is none within 0.1, and
  // the answer is empty.
  const auto najblizsza = zapytaj<funkcje::kotwica_najblizsza>(SzukanaKotwica{3.9, 0.5});
  ASSERT_TRUE(najblizsza);
  EXPECT_EQ(*najblizsza, (Kotwica{4, "wordEnd", "koniec «raz»", "raz"}));
  EXPECT_EQ(zapytaj<funkcje::kotwica_najblizsza>(SzukanaKotwica{2.5, 0.1}), std::nullopt);

  const auto cicha = zapytaj<funkcje::kotwica_najcichsza>(SzukanaCisza{5.5, 7, 5.6});
  ASSERT_TRUE(cicha);
  EXPECT_EQ(*cicha, (Kotwica{6, "silence", "przed «dwa»", "dwa"}));

  const auto szczeble = zapytaj<funkcje::kotwice_szczeble>(SzukaneSzczeble{5, 1.5, 0.5, 4});
  ASSERT_THAT(szczeble, testing::Not(IsEmpty()));
  // The window isn't symmetrical: 1.5 back and 0.5 ahead of 5 give 3.5 to 5.5.
  for (const Kotwica& k : szczeble) EXPECT_TRUE(k.czas >= 3.5 && k.czas <= 5.5) << k.czas;
}

TEST_F(Narzedzia, MoveEdgesByTheSlack) {
  const auto mapa = [&](OpcjeLuzu opcje) {
    // Taken by value, so these settings reach no caller. At 1000 samples a second, a slack of 0.1
    // is 100 samples.
    opcje.czestotliwosc = 1000, opcje.dlugosc = 10'000;
    return zapytaj<funkcje::luz_przesuniecia>(std::vector<Seg>{{1010, 3990}, {6010, 8990}}, opcje);
  };
  EXPECT_EQ(mapa({}), MapaLuzu{});
  const auto koniec = [&](const OpcjeLuzu& opcje) { return mapa(opcje).luzKonce.at(0); };
  // 3990 + 16 is 4006, close enough to the word's end at 4000 to land on it.
  EXPECT_EQ(koniec({.luz = 0.016}), (ParaProbek{3990, 4000}));  // the word's end is near 4006
  EXPECT_EQ(koniec({.luz = 0.1}), (ParaProbek{3990, 4090}));
  // At 25 frames a second a frame has 40 samples, so 4090 goes back to 4080, which is 102 frames.
  EXPECT_EQ(koniec({.luz = 0.1, .klatki = 25}), (ParaProbek{3990, 4080}));
  // Both ends are listed as fixed, and neither gets an entry in the map.
  EXPECT_THAT(mapa({.luz = 0.1, .stale = {3990, 8990}}).luzKonce, IsEmpty());
}

TEST(Luz, IsApplied) {
  // Each pair holds an old edge and its new place. Edges without a pair, here 1000 and 9000, stay.
  EXPECT_THAT(zawolaj<funkcje::luz_zastosuj>(MapaLuzu{{{4000, 4100}}, {{6000, 5900}}},
                                             std::vector<Seg>{{1000, 4000}, {6000, 9000}}),
              ElementsAre(Seg{1000, 4100}, Seg{5900, 9000}));
}

}  // namespace
}  // namespace muravel
