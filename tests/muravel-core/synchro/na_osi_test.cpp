/*
 * Checks how recordings are moved onto one timeline, read with gaps filled from a reference, and
 * written as equally long WAV files. A clock map turns a recording's time t into off + s * t, and
 * the readers return channels of samples for a start frame and a count. The later tests run the
 * whole path, from placed entries to tracks that name files on disk. Those files are used again,
 * so the tests also check which changes lead to another file.
 */
#include "synchro/na_osi.h"

#include <gmock/gmock.h>

#include "muravel-core/audio/pliki_wav.h"
#include "muravel-core/synchro/rozmowa.h"
#include "synchro/przelicznik_osi.h"

namespace muravel {
namespace {

using testing::ElementsAre;

std::unique_ptr<ZrodloDzwieku> dzwiek(Kanaly kanaly, std::uint32_t czestotliwosc = 1000) {
  return std::make_unique<DzwiekWPamieci>(Dzwiek{std::move(kanaly), czestotliwosc});
}

TEST(NaOsi, WholeSamplesAreOnlyMoved) {
  const std::vector<float> probki{1, 2, 3, 4, 5};
  // At 1000 Hz an offset of 0.002 s is two samples, so two zeros come first. Asking for 99 frames
  // gives 10, the length of the timeline.
  NaOsi pozniej(dzwiek({probki}), {.off = 0.002}, 1000, 10);
  EXPECT_THAT(pozniej.czytaj(0, 99), ElementsAre(ElementsAre(0, 0, 1, 2, 3, 4, 5, 0, 0, 0)));
  EXPECT_THAT(pozniej.czytaj(5, 2), ElementsAre(ElementsAre(4, 5)));
  NaOsi wczesniej(dzwiek({probki}), {.off = -0.003}, 1000, 4);
  EXPECT_THAT(wczesniej.czytaj(0, 4), ElementsAre(ElementsAre(4, 5, 0, 0)));
  NaOsi obok(dzwiek({probki}), {.off = 70}, 1000, 4);
  EXPECT_THAT(obok.czytaj(0, 4), ElementsAre(ElementsAre(0, 0, 0, 0)));
}

TEST(NaOsi, OtherRatesAndClocksAreInterpolated) {
  const auto sinus = [](double t) { return std::sin(2 * std::numbers::pi * 1000 * t); };
  std::vector<float> probki(44100);
  for (std::size_t i = 0; i < probki.size(); ++i) probki[i] = sinus(double(i) / 44100);
  const MapaCzasu mapa{.off = -0.12345, .s = 1.0001};
  NaOsi na_osi(dzwiek({probki, probki}, 44100), mapa, 48000, 48000);
  const Kanaly kawalek = na_osi.czytaj(20'000, 5000);
  for (std::size_t i = 0; i < 5000; ++i) {
    // The inverse of the map: frame 20,000 is 0.41667 s on the timeline and about 0.54006 s in the
    // recording, well inside its one second.
    const double czas = (double(20'000 + i) / 48000 - mapa.off) / mapa.s;
    ASSERT_NEAR(kawalek[1][i], sinus(czas), 1e-3) << i;
  }
  // Pieces give what the whole gives.
  const Kanaly calosc = na_osi.czytaj(0, 48000);
  EXPECT_TRUE(std::equal(kawalek[0].begin(), kawalek[0].end(), calosc[0].begin() + 20'000));
}

TEST(BezDziur, TheReferenceStandsInAsLoudAsTheRecording) {
  std::vector<float> nagranie(5000), odniesienie(6000, 0.1F);
  std::fill(nagranie.begin() + 1000, nagranie.begin() + 4000, 0.4F);
  const auto wypelniony = [&](const ZakresProbek& pokryte) {
    return BezDziur(dzwiek({nagranie}), dzwiek({odniesienie}), pokryte);
  };
  BezDziur dzwiek = wypelniony({{1000}, {4000}});
  // The gain is the ratio of the levels inside the covered range, 0.4 / 0.1.
  EXPECT_FLOAT_EQ(dzwiek.wzmocnienie(), 4);
  const std::vector<float> wynik = dzwiek.czytaj(0, 5000).front();
  EXPECT_FLOAT_EQ(wynik[0], 0.4F);
  EXPECT_FLOAT_EQ(wynik[990], 0.2F);  // half way through the 20 ms beside the recording
  EXPECT_FLOAT_EQ(wynik[2000], 0.4F);
  // The fade is 20 samples long: the first sample after the recording is one step out, so it gets
  // 1/20 of 0.4.
  EXPECT_FLOAT_EQ(wynik[4000], 0.02F);
  EXPECT_EQ(wypelniony({{1000}, {2000}}).wzmocnienie(), 1);  // a second or less says nothing
  EXPECT_FALSE(wypelniony({{0}, {5000}}).sa_dziury());
  EXPECT_FLOAT_EQ(wypelniony({{0}, {0}}).czytaj(7, 1)[0][0], 0.1F);
}

TEST(ZakresNaOsi, StaysOnTheTimeline) {
  // The range 1000.5 to 3000.5 is narrowed to whole frames, so the start goes up and the end goes
  // down.
  EXPECT_EQ(zakres_na_osi(2, {.off = 1.0005, .s = 1}, 1000, 9000), (ZakresProbek{{1001}, {3000}}));
  EXPECT_EQ(zakres_na_osi(2, {.off = -1, .s = 1}, 1000, 500), (ZakresProbek{{0}, {500}}));
  EXPECT_EQ(zakres_na_osi(2, {.off = -5, .s = 1}, 1000, 500), (ZakresProbek{{0}, {0}}));
}

// pliki and zrodla belong together by index. The middle entry has no place, and the recorder's
// file begins 16,000 samples into the talk to match its offset of 1 s.
class SciezkiNaOsi : public PlikiWav {
 protected:
  // Has to stay above nagrania, whose initializer reads it: members are initialized in the order
  // of declaration.
  const std::vector<float> dzwiek = rozmowa(4);
  // The picture, and a recorder that was switched on a second later.
  const NagraniaDoOsi nagrania{
      .pliki = {{.nazwa = "kamera", .off = 0, .s = 1, .obraz = true},
                {.nazwa = "bez miejsca"},
                {.nazwa = "rejestrator", .off = 1, .s = 1, .doCiecia = true}},
      .zrodla = {wav("kamera.wav", {dzwiek}, 16000), wav("inne.wav", {dzwiek}, 16000),
                 wav("rejestrator.wav", {{dzwiek.begin() + 16000, dzwiek.end()}}, 16000)}};
};

TEST_F(SciezkiNaOsi, LieOnOneTimelineAndAreUsedAgain) {
  std::vector<std::string> etapy;
  const UlozenieNaOsi ulozenie =
      uloz_sciezki_na_osi(nagrania, [&](std::string_view etap, double u) {
        etapy.push_back(std::string(etap) + " " + std::to_string(u));
      });
  EXPECT_THAT(etapy, ElementsAre("placing rejestrator… 0.020000", "placing kamera… 0.060000"));
  EXPECT_EQ(ulozenie.probek, 64000);
  EXPECT_EQ(ulozenie.czestotliwosc, 16000U);
  ASSERT_EQ(ulozenie.sciezki.size(), 2U);
  // The track ID is 1000 plus the index in pliki, where the entry without a place still counts.
  // The recorder comes before the camera.
  EXPECT_EQ(ulozenie.sciezki[0].trackID, 1002);
  EXPECT_EQ(ulozenie.sciezki[1].trackID, 1000);
  const std::vector<float> rejestrator =
      CzytnikWav(ulozenie.sciezki[0].plik).czytaj(0, 64000).front();
  // The first second comes from the camera, but for the join.
  EXPECT_TRUE(std::equal(dzwiek.begin(), dzwiek.begin() + 15'680, rejestrator.begin()));
  // The join takes the 320 frames before 16,000, which is 20 ms at 16 kHz, so frames 15,680 to
  // 15,999 are not compared.
  EXPECT_TRUE(std::equal(dzwiek.begin() + 16'000, dzwiek.end(), rejestrator.begin() + 16'000));

  const auto czas = std::filesystem::last_write_time(ulozenie.sciezki[0].plik);
  // The same description must find the file already there: an unchanged write time shows that it
  // wasn't written again.
  EXPECT_EQ(uloz_sciezki_na_osi(nagrania).sciezki[0].plik, ulozenie.sciezki[0].plik);
  EXPECT_EQ(std::filesystem::last_write_time(ulozenie.sciezki[0].plik), czas);

  NagraniaDoOsi z_dziurami = nagrania;
  z_dziurami.wypelnij_dziury = false;
  const UlozenieNaOsi inne = uloz_sciezki_na_osi(z_dziurami);
  EXPECT_NE(inne.sciezki[0].plik, ulozenie.sciezki[0].plik);
  // The camera has no gaps, so the setting leaves its file alone.
  EXPECT_EQ(inne.sciezki[1].plik, ulozenie.sciezki[1].plik);
  EXPECT_EQ(CzytnikWav(inne.sciezki[0].plik).czytaj(0, 1).front()[0], 0);

  z_dziurami.probek = 100;
  EXPECT_EQ(CzytnikWav(uloz_sciezki_na_osi(z_dziurami).sciezki[1].plik).ramek(), 100);
  z_dziurami.probek = std::int64_t{1} << 50;  // a damaged description: that filled the disk
  EXPECT_EQ(uloz_sciezki_na_osi(z_dziurami).probek, 64000);
  z_dziurami.pliki[0].obraz = false;
  EXPECT_THROW(uloz_sciezki_na_osi(z_dziurami), Blad);
}

// When the recorder had begun a new file, the camera was mixed over it.
TEST_F(SciezkiNaOsi, TheCameraIsHeardOnlyWhereNoRecorderRan) {
  NagraniaDoOsi dwa_pliki = nagrania;
  dwa_pliki.pliki[1] = {.nazwa = "wczesniej", .off = 0, .s = 1, .doCiecia = true};
  dwa_pliki.zrodla[1] = wav("wczesniej.wav", {std::vector<float>(8000)}, 16000);
  const std::filesystem::path wczesniej = uloz_sciezki_na_osi(dwa_pliki).sciezki[0].plik;
  const std::vector<float> wynik = CzytnikWav(wczesniej).czytaj(0, 64000).front();
  const auto czesc = [&](std::size_t od, std::size_t ile) {
    return std::span(wynik).subspan(od, ile);
  };
  EXPECT_THAT(czesc(0, 8000), testing::Each(0));
  // The gap is 8000 to 16,000; with 320 frames of fade at either end, 7360 frames of pure camera
  // remain from 8320.
  EXPECT_TRUE(std::ranges::equal(czesc(8320, 7360), std::span(dzwiek).subspan(8320, 7360)));
  EXPECT_THAT(czesc(16'000, 48'000), testing::Each(0));

  // This widens the gap in the first track as well, though its own entry is unchanged, so the old
  // file can't be used again.
  dwa_pliki.pliki[2].off = 2;
  EXPECT_NE(uloz_sciezki_na_osi(dwa_pliki).sciezki[0].plik, wczesniej);
}

// After its pause it was heard with what was said later.
TEST_F(SciezkiNaOsi, APausedRecorderIsHeardWhereItIsInSync) {
  NagraniaDoOsi przerwane = nagrania;
  przerwane.zrodla[2] = wav("przerwane.wav", {std::vector<float>(64'000, 0.5F)}, 16000);
  przerwane.pliki[2] = {
      .nazwa = "przerwane", .off = 0, .s = 1, .doCiecia = true, .zgodneOd = 1, .zgodneDo = 2};
  przerwane.wypelnij_dziury = false;
  const SciezkaNaOsi sama = uloz_sciezki_na_osi(przerwane).sciezki[0];
  // At 16 kHz the agreeing stretch from 1 s to 2 s is 16,000 to 32,000, with the end excluded:
  // frame 31,999 still sounds.
  EXPECT_EQ(sama.zasieg, (ZakresProbek{{16'000}, {32'000}}));
  const auto probki = [](const SciezkaNaOsi& sciezka) {  // before, in, and after the stretch
    CzytnikWav wav(sciezka.plik);
    return std::vector{wav.czytaj(15'000, 1)[0][0], wav.czytaj(31'999, 1)[0][0],
                       wav.czytaj(40'000, 1)[0][0]};
  };
  EXPECT_THAT(probki(sama), ElementsAre(0, 0.5F, 0));
  przerwane.wypelnij_dziury = true;
  EXPECT_THAT(probki(uloz_sciezki_na_osi(przerwane).sciezki[0]),
              ElementsAre(dzwiek[15'000], 0.5F, dzwiek[40'000]));
}

}  // namespace
}  // namespace muravel
