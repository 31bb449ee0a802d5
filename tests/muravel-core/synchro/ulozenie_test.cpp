/*
 * Checks how recordings are lined up by sound alone, using made-up talk at 16 kHz so that the
 * right answer is known. Each recording is reduced to an envelope of where its frequency bands
 * grow; two envelopes give an offset, a clock drift and a count of agreeing windows, or a text
 * saying why not. A further step finds the stretch that fits when a recorder was paused. The last
 * tests place a whole shoot against one chosen reference and list what couldn't be placed.
 */
#include "synchro/ulozenie.h"

#include <gmock/gmock.h>

#include "muravel-core/synchro/rozmowa.h"
#include "synchro/przelicznik_osi.h"
#include "synchro/przerwa.h"
#include "synchro/przesuniecie.h"

namespace muravel {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;

// --- What a recording is reduced to

TEST(KopertaAtakow, SaysWhereEachBandGrows) {
  EXPECT_EQ(koperta_atakow(std::vector<float>(511)).pasma.kolumn, 0U);
  EXPECT_EQ(koperta_atakow(std::vector<float>(512)).pasma.kolumn, 1U);
  // A frame takes 512 samples and starts 160 after the last: (160,000 - 512) / 160 is 996.8, so
  // 996 more fit after the first.
  EXPECT_EQ(koperta_atakow(std::vector<float>(160'000)).pasma.kolumn, 997U);

  std::vector<float> trzask(160'000);
  trzask[80'000] = 0.5F;
  const KopertaAtakow koperta = koperta_atakow(trzask);
  for (std::size_t j = 0; j < KopertaAtakow::pasm; ++j) {
    const auto pasmo = koperta.pasma.wiersz(j);
    // The first frame that ends behind the click, and the frames that let it move to their middle.
    const auto szczyt = std::ranges::max_element(pasmo) - pasmo.begin();
    // Frame 497 covers samples 79,520 to 80,031 and frame 500 starts on sample 80,000, so these
    // are just the frames that contain the click.
    EXPECT_THAT(szczyt, testing::AllOf(testing::Ge(497), testing::Le(500))) << j;
    EXPECT_FLOAT_EQ(pasmo[100], pasmo[900]);
    EXPECT_LT(pasmo[100], 0);
  }
}

TEST(KopertaAtakow, IsSilentWhereSamplesAreDamaged) {
  std::vector<float> dzwiek(16000);
  dzwiek[8000] = NAN;
  dzwiek[8001] = INFINITY;
  dzwiek[8002] = 1e30F;
  const KopertaAtakow koperta = koperta_atakow(dzwiek);
  // NaN, infinity or a huge value must not spread through the bands, so they all come out as 0.
  EXPECT_THAT(koperta.pasma.dane, testing::Each(0));
}

// --- Two recordings

TEST(Przesuniecie, IsFoundWhicheverRecordingIsFirst) {
  const std::vector<float> dzwiek = rozmowa(60);
  const KopertaAtakow calosc = koperta_atakow(dzwiek);
  const KopertaAtakow czesc = koperta_atakow(inny_mikrofon(dzwiek, 12.34, 50));
  const Potwierdzenie tam = szukaj_przesuniecia(calosc, czesc);
  const Potwierdzenie z_powrotem = szukaj_przesuniecia(czesc, calosc);
  EXPECT_EQ(tam.opis_bledu, "");
  // The offset is what is added to a time in the first recording to get the time in the second:
  // 12.34 s in the whole is 0 in the part. Swapping the two turns the sign.
  EXPECT_NEAR(tam.przesuniecie, -12.34, 1e-4);
  EXPECT_NEAR(z_powrotem.przesuniecie, 12.34, 1e-4);
  EXPECT_NEAR(tam.dryf_ppm, 0, 3);
  EXPECT_GE(tam.zgodnych, 3U);

  const Potwierdzenie ta_sama = szukaj_przesuniecia(calosc, calosc);
  EXPECT_NEAR(ta_sama.przesuniecie, 0, 1e-6);
  EXPECT_EQ(ta_sama.zgodnych, ta_sama.okien);
}

// The other half of a wave was taken for the same one: up to 25 ms off, and sure of it.
TEST(Przesuniecie, IsAsExactForAMicrophoneWiredTheOtherWayRound) {
  const std::vector<float> dzwiek = rozmowa(60);
  std::vector<float> czesc = inny_mikrofon(dzwiek, 12.34, 50);
  const KopertaAtakow calosc = koperta_atakow(dzwiek);
  const Potwierdzenie zwykle = szukaj_przesuniecia(calosc, koperta_atakow(czesc));
  for (float& probka : czesc) probka = -probka;
  const Potwierdzenie odwrotne = szukaj_przesuniecia(calosc, koperta_atakow(czesc));
  EXPECT_NEAR(odwrotne.przesuniecie, zwykle.przesuniecie, 1e-6);
  EXPECT_EQ(odwrotne.zgodnych, zwykle.zgodnych);
}

TEST(Przesuniecie, FollowsAClockThatDrifts) {
  const std::vector<float> dzwiek = rozmowa(300);
  // 100 ppm: the same moment comes later and later.
  NaOsi spozniony(std::make_unique<DzwiekWPamieci>(Dzwiek{{dzwiek}, 16000}),
                  {.off = 2, .s = 1.0001}, 16000, 302 * 16000);
  const Potwierdzenie wynik = szukaj_przesuniecia(
      koperta_atakow(dzwiek), koperta_atakow(spozniony.czytaj(0, spozniony.ramek()).front()));
  EXPECT_EQ(wynik.opis_bledu, "");
  // The offset holds at the start of the recording. Over 300 s the drift adds 30 ms, so a value
  // taken from the middle would be 2.015 and fail.
  EXPECT_NEAR(wynik.przesuniecie, 2, 1e-3);
  EXPECT_NEAR(wynik.dryf_ppm, 100, 5);
}

// All but one of the places that were measured lay in the silence.
TEST(Przesuniecie, IsFoundWhereTheRoomWasEmptyBeforeTheTalk) {
  std::vector<float> dzwiek = szum_tla(400, 0.001F, 3);
  std::ranges::copy(rozmowa(40), std::back_inserter(dzwiek));
  // Just 40 of the 435 shared seconds hold talk; the rest is quiet noise, mostly each microphone's
  // own.
  const Potwierdzenie wynik = szukaj_przesuniecia(koperta_atakow(inny_mikrofon(dzwiek, 0, 440)),
                                                  koperta_atakow(inny_mikrofon(dzwiek, 5, 440)));
  EXPECT_EQ(wynik.opis_bledu, "");
  EXPECT_NEAR(wynik.przesuniecie, -5, 1e-3);
}

TEST(Przesuniecie, IsNotInvented) {
  const std::vector<float> dzwiek = rozmowa(6);
  const auto blad = [](const std::vector<float>& a, const std::vector<float>& b) {
    return szukaj_przesuniecia(koperta_atakow(a), koperta_atakow(b)).opis_bledu;
  };
  // 100 samples are shorter than one frame of 512, so there is nothing to compare.
  EXPECT_EQ(blad(dzwiek, std::vector<float>(100)), "nagrania nie mają wspólnego czasu");
  EXPECT_THAT(blad(dzwiek, rozmowa(6, 99)),
              testing::StartsWith("żaden kandydat się nie potwierdził (z="));
  EXPECT_THAT(blad(dzwiek, std::vector<float>(96'000)),
              testing::StartsWith("żaden kandydat się nie potwierdził (z="));
  // Shifted by 4.5 s, two recordings of 6 s share only 1.5 s.
  EXPECT_EQ(potwierdz_kandydata(dzwiek, dzwiek, 4.5).opis_bledu, "za mała zakładka");
  EXPECT_TRUE(potwierdz_kandydata(dzwiek, dzwiek, 0).ok());
}

// It was in sync by what agreed before the pause, and half of the film had sound from later on.
TEST(Przerwa, TellsHowMuchOfARecordingFits) {
  const std::vector<float> dzwiek = rozmowa(180);
  const auto od = [&](int sekunda) { return dzwiek.begin() + sekunda * 16000; };
  // Lays a second microphone's version of nagranie, from 0 on, against the whole talk. No value
  // means that no part has to be left out.
  const auto zgodne = [&](const std::vector<float>& nagranie) {
    const std::int64_t probek = std::ssize(nagranie);
    DzwiekWPamieci wzor({{dzwiek}, 16000}),
        obok({{inny_mikrofon(nagranie, 0, double(probek) / 16000)}, 16000});
    return zgodne_do_przerwy(wzor, obok, {{0}, {probek}});
  };
  EXPECT_EQ(zgodne(dzwiek), std::nullopt);
  std::vector<float> cichnie(dzwiek.begin(), od(100));
  cichnie.resize(dzwiek.size());
  // Going silent isn't a pause: what is there still lies in the right place.
  EXPECT_EQ(zgodne(cichnie), std::nullopt);

  std::vector<float> dluga_przerwa(dzwiek.begin(), od(60));  // the rest lies behind its own length
  dluga_przerwa.insert(dluga_przerwa.end(), od(130), dzwiek.end());
  // The cut is at 60 s, and the tolerance only reaches back from it (48 to 60), so no sound from
  // after the pause gets in.
  EXPECT_NEAR(zgodne(dluga_przerwa).value().end, 54, 6);

  std::vector<float> bez_srodka(dzwiek.begin(), od(90));
  bez_srodka.insert(bez_srodka.end(), od(110), dzwiek.end());
  const auto poczatek = zgodne(bez_srodka);
  ASSERT_TRUE(poczatek);
  EXPECT_EQ(poczatek->start, 0);
  EXPECT_NEAR(poczatek->end, 84, 6);

  bez_srodka.insert(bez_srodka.begin(), 20 * 16000, 0);  // placed by what came after the pause
  const auto koniec = zgodne(bez_srodka);
  ASSERT_TRUE(koniec);
  // The sound after the pause starts at 110 s, and 110 to 122 is accepted, so the start can't lie
  // before it.
  EXPECT_NEAR(koniec->start, 116, 6);
  EXPECT_EQ(koniec->end, 180);
}

// --- All recordings of a shoot

NagranieDoUlozenia nagranie(const std::string& klucz, const std::vector<float>& dzwiek,
                            bool bez_obrazu = false) {
  return {klucz, koperta_atakow(dzwiek), bez_obrazu};
}

TEST(Ulozenie, PlacesEachRecordingByThoseThatHeardTheSame) {
  const std::vector<float> dzwiek = rozmowa(45);
  std::vector<double> postepy;
  const Ulozenie wynik =
      uloz_nagrania({nagranie("0", inny_mikrofon(dzwiek, 0, 20)),  // meets 2 but not 3
                     nagranie("1", rozmowa(15, 5)),                // was elsewhere
                     nagranie("2", inny_mikrofon(dzwiek, 5, 40), true),
                     nagranie("3", inny_mikrofon(dzwiek, 25, 45))},
                    0.002, [&](double ulamek) { postepy.push_back(ulamek); });
  EXPECT_EQ(wynik.odniesienie, "2");
  EXPECT_THAT(wynik.nieulozone, ElementsAre("1"));
  ASSERT_EQ(wynik.ulozone.size(), 3U);
  // Offsets count from the reference, which began 5 s into the talk: 0 - 5 is -5, and 25 - 5 is
  // 20.
  EXPECT_NEAR(wynik.ulozone.at("0").przesuniecie, -5, 1e-4);
  EXPECT_NEAR(wynik.ulozone.at("3").przesuniecie, 20, 1e-4);
  EXPECT_EQ(wynik.ulozone.at("3").przez, "2");
  EXPECT_THAT(postepy, ElementsAre(DoubleNear(1 / 3.0, 1e-9), DoubleNear(2 / 3.0, 1e-9)));
}

// Comparing those that never ran together took most of the time, and found what was played twice.
TEST(Ulozenie, DoesNotCompareWhatIsKnownToLieApart) {
  std::vector<float> dzwiek = rozmowa(50);
  // Repeats the talk from 6 to 14 s at 36 s, so the first and the last recording share 8 s of
  // sound although they never ran together.
  std::copy_n(dzwiek.begin() + 6 * 16000, 8 * 16000, dzwiek.begin() + 36 * 16000);
  const std::vector<float> przed = inny_mikrofon(dzwiek, 0, 14), po = inny_mikrofon(dzwiek, 36, 50);
  // Without this the test would prove nothing: compared directly, the two do seem to fit.
  ASSERT_TRUE(szukaj_przesuniecia(koperta_atakow(przed), koperta_atakow(po)).ok());
  const Ulozenie wynik = uloz_nagrania(
      {nagranie("0", dzwiek, true), nagranie("1", przed), nagranie("2", po)}, 0.002, [](double) {});
  for (const auto& [klucz, polozenie] : wynik.ulozone)
    EXPECT_THAT(polozenie.niezgodne, testing::IsEmpty()) << klucz;
  EXPECT_NEAR(wynik.ulozone.at("2").przesuniecie, 36, 1e-4);
}

// The longest recorder was the reference, and nothing fitted it.
TEST(Ulozenie, NoSingleRecordingKeepsTheOthersApart) {
  const std::vector<float> dzwiek = rozmowa(45), gdzie_indziej = rozmowa(60, 5);
  const NagranieDoUlozenia obcy = nagranie("0", gdzie_indziej, true);
  const NagranieDoUlozenia martwy = nagranie("0", std::vector<float>(50 * 16000), true);
  const auto kamera = [&](const char* klucz, double od, double do_) {
    return nagranie(klucz, inny_mikrofon(dzwiek, od, do_));
  };
  // The long recording beats each camera in length but is other talk or plain silence, so the
  // choice of the reference has to pass to camera 2, the longest of the rest with 35 s. Progress
  // mustn't go back when that happens.
  for (const NagranieDoUlozenia& dlugie : {obcy, martwy}) {
    std::vector<double> postepy;
    const Ulozenie wynik =
        uloz_nagrania({dlugie, kamera("1", 0, 30), kamera("2", 5, 40), kamera("3", 20, 45)}, 0.002,
                      [&](double ulamek) { postepy.push_back(ulamek); });
    EXPECT_EQ(wynik.odniesienie, "2");
    EXPECT_EQ(wynik.ulozone.size(), 3U);
    EXPECT_THAT(wynik.nieulozone, ElementsAre("0"));
    EXPECT_TRUE(std::ranges::is_sorted(postepy));
  }
  // Of those elsewhere two belong together: they are fewer.
  const Ulozenie wynik =
      uloz_nagrania({obcy, nagranie("4", inny_mikrofon(gdzie_indziej, 10, 40)), kamera("1", 0, 30),
                     kamera("2", 5, 40), kamera("3", 20, 45)},
                    0.002, [](double) {});
  // 0 and 4 fit each other but not the larger group, so both are reported as unplaced.
  EXPECT_THAT(wynik.nieulozone, ElementsAre("0", "4"));
}

TEST(Ulozenie, ASoundRecorderIsTheReferenceUnlessItIsShort) {
  // The limit is half of the longest, in samples: 19,999 and 20,000 both give 122 frames, so a
  // count of frames couldn't tell them apart.
  const std::vector<float> dlugie(40'000), polowa(20'000), krotsze(19'999);
  const auto odniesienie = [](const std::vector<NagranieDoUlozenia>& nagrania) {
    return uloz_nagrania(nagrania, 0.002, [](double) {}).odniesienie;
  };
  EXPECT_EQ(odniesienie({}), "");
  EXPECT_EQ(odniesienie({nagranie("0", dlugie), nagranie("1", polowa, true)}), "1");
  EXPECT_EQ(odniesienie({nagranie("0", krotsze, true), nagranie("1", dlugie)}), "1");
  // Between equals the first one given is taken.
  EXPECT_EQ(odniesienie({nagranie("0", dlugie), nagranie("1", dlugie)}), "0");
}

}  // namespace
}  // namespace muravel
