/*
 * Plays generated sine tones through the mpv player and checks the position it reports. A test
 * makes its recordings with ffmpeg, replaces the core's functions that the player asks, builds a
 * model and an OdsluchMpv on it and starts with graj at a second of the timeline. The player has
 * to be told about changes: przeplanuj after an edit, zmienMiks after a change to the tracks.
 * Sound runs in its own time, so the tests ask again with doczekaj until a condition holds and
 * allow some tolerance.
 */
#include "interface/odtwarzanie/odsluch_mpv.h"

#include <QTest>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// Two recordings with a pause between their pieces: 1.5 seconds in all.
TEST(OdsluchMpv, PlaysSeveralRecordingsToTheirEndAndGoesOnAfterAnEdit) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  const std::string a = (katalog / "a.wav").string(), b = (katalog / "b.wav").string();
  for (const std::string& plik : {a, b}) ffmpeg("-f lavfi -i sine=d=4", plik);
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  const Podstawa<funkcje::plik_audio_odsluchu> dzwiek{
      [](IdProjektu) { return std::optional<std::string>(); }};
  // The recordings share one time: `b` begins at 4000, so the piece from 5000 to 5500 is its
  // second 1 to 1.5. After half a second of pause comes half a second of `a`.
  ModelProbny model(
      OpisProjektu{.klipy = {{"a", a, 0, 4000}, {"b", b, 4000, 8000}},
                   .montaz = MontazDto{.segments = {{5000, 5500}, {0, 500, true}, {1000, 1500}}}});

  OdsluchMpv odsluch(model);
  Zycie zycie;
  // Gives the position asked for anew after the condition has held. It can be a later one, which
  // is why the end is checked once more below.
  const auto czekajNa = [&](auto warunek) {
    EXPECT_TRUE(doczekaj([&] { return warunek(odsluch.pozycja()); }));
    return odsluch.pozycja();
  };
  odsluch.graj(0.2);
  EXPECT_GE(czekajNa([](const PozycjaSilnika& p) { return p.gra; }).pozycja, 0.2);
  // A cut alone alters the list but not the sound, so the end must still come at 1.5 seconds.
  model.edycja.split(0.3);
  odsluch.przeplanuj();
  const PozycjaSilnika koniec = czekajNa([](const PozycjaSilnika& p) { return p.zakonczone; });
  EXPECT_TRUE(koniec.zakonczone);
  EXPECT_NEAR(koniec.pozycja, 1.5, 0.35);
  odsluch.stop();
  EXPECT_FALSE(odsluch.pozycja().gra);
}

// An edit before the playhead moves it; the sound goes on where it was.
TEST(OdsluchMpv, AnEditWhilePlayingRepeatsNothing) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  const std::string plik = (katalog / "a.wav").string();
  ffmpeg("-f lavfi -i sine=d=10", plik);
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  // A slow answer, so that planning anew takes a while during which the sound runs on. The
  // reported position mustn't jump in that time.
  const Podstawa<funkcje::plik_audio_odsluchu> dzwiek{[](IdProjektu) {
    std::this_thread::sleep_for(400ms);
    return std::optional<std::string>();
  }};
  ModelProbny model(OpisProjektu{.klipy = {{"a", plik, 0, 10000}, {"b", {}, 10000, 10001}},
                                 .montaz = MontazDto{.segments = {{0, 2000}, {3000, 10000}}}});
  OdsluchMpv odsluch(model);
  odsluch.graj(4);
  ASSERT_TRUE(doczekaj([&] { return odsluch.pozycja().pozycja > 4.1; }));
  // The model's playhead has to be where the sound is before the edit, since the edit shifts it
  // from there: without the first two seconds, 4.1 becomes 2.1.
  model.glowica.ustaw(odsluch.pozycja().pozycja);
  model.edycja.killClip(0);
  odsluch.przeplanuj();
  double przedtem = odsluch.pozycja().pozycja;
  EXPECT_NEAR(przedtem, 2.1, 0.1);
  // Compares each position with the one before until 3.5 is reached. A repeated passage would show
  // as a step back, a skipped one as a leap forward.
  EXPECT_TRUE(doczekaj([&] {
    const double teraz = odsluch.pozycja().pozycja;
    EXPECT_GE(teraz, przedtem - 0.2);  // the player's clock isn't exact on a busy machine
    EXPECT_LE(teraz, przedtem + 0.3);
    przedtem = teraz;
    return teraz > 3.5;
  }));
}

TEST(OdsluchMpv, WhatCouldNotBeOpenedIsOpenedTheNextTime) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  // Only the name for now. The file is made after the first attempt has failed.
  const std::string plik = (katalog / "a.wav").string();
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  const Podstawa<funkcje::plik_audio_odsluchu> dzwiek{
      [](IdProjektu) { return std::optional<std::string>(); }};
  ModelProbny model(OpisProjektu{.klipy = {{"a", plik, 0, 10000}, {"b", {}, 10000, 10001}},
                                 .montaz = MontazDto{.segments = {{0, 10000}}}});
  std::string blad;
  ustawOdbiorceBledow({[&](const BladDoPokazania& b) { blad = b.tekst(); }, {}});
  OdsluchMpv odsluch(model);
  odsluch.graj(0);
  EXPECT_TRUE(doczekaj([&] { return odsluch.nieudany(); }));
  EXPECT_NE(blad, "");
  // The receiver holds a reference to the local `blad`, so it has to be gone before the test ends.
  ustawOdbiorceBledow({});

  ffmpeg("-f lavfi -i sine=d=10", plik);
  odsluch.graj(0);
  // The later call counts: playing starts at 6 and not at 0.
  odsluch.graj(6);  // while it opens
  EXPECT_TRUE(doczekaj([&] { return odsluch.pozycja().gra; }));
  EXPECT_GE(odsluch.pozycja().pozycja, 5.9);
}

// Only one of them was heard, and the mixer had no effect.
TEST(OdsluchMpv, WaitsForTheTracksOfARecordingAndPlaysThemAll) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  const std::string razem = (katalog / "razem.wav").string();
  ffmpeg("-f lavfi -i sine=d=10 -ac 4", razem);
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  const Podstawa<funkcje::sciezki_projektu> sciezki{[](IdProjektu) {
    return std::vector<SciezkaInfo>{{.trackID = 1, .sciezka = "/1.wav"},
                                    {.trackID = 2, .sciezka = "/2.wav"}};
  }};
  std::vector<std::string> grane;
  // Notes which tracks were asked for and answers with the one file that stands for all of them.
  const Podstawa<funkcje::plik_sciezek_odsluchu> pliki{
      [&](IdProjektu, std::vector<std::string> nowe) { return grane = std::move(nowe), razem; }};
  // An mpv edit list gives a name by its length in bytes, %n%name, so that a comma in the path
  // isn't taken for a separator. Then come the start and the length in seconds.
  const Podstawa<funkcje::edl_odsluchu> edl{
      [&](IdProjektu, std::filesystem::path dzwiek, std::vector<Seg>) {
        return fmt::format("%{}%{},0,10\n", dzwiek.native().size(), dzwiek.native());
      }};
  ModelProbny model(OpisProjektu{.montaz = MontazDto{.segments = {{0, 10000}}}});
  // Tells the model of two audio tracks before they are read in, so the player has something to
  // wait for.
  model.poznajMedia(Sonda{.sciezkiAudio = std::vector<SciezkaAudio>(2)});
  OdsluchMpv odsluch(model);
  odsluch.graj(2);
  // Nothing may be loaded while the tracks are missing, and waiting mustn't count as a failure
  // either.
  EXPECT_FALSE(QTest::qWaitFor([&] { return odsluch.wczytanaLista() != 0; }, 200));
  EXPECT_FALSE(odsluch.nieudany());
  poczekaj(model.sciezki.wczytajSciezki());
  // Makes the player look again. It starts from second 2, which was asked for before there were
  // any tracks.
  odsluch.zmienMiks();
  EXPECT_TRUE(doczekaj([&] { return odsluch.pozycja().pozycja > 2.1; }));
  EXPECT_THAT(grane, testing::ElementsAre("/1.wav", "/2.wav"));
}

// Once it had no device, the player stayed silent until the project was opened again.
TEST(OdsluchMpv, ADeviceThatCameBackIsHeardWhenSomebodyPlaysAgain) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  const std::string plik = (katalog / "a.wav").string(), slychac = (katalog / "slychac").string();
  ffmpeg("-f lavfi -i sine=d=10", plik);
  const auto karty = katalog / "asound.conf";
  // An empty configuration defines no default device, so the player starts without one.
  zapisz(karty, "");
  ::setenv("ALSA_CONFIG_PATH", karty.c_str(), 1);
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  const Podstawa<funkcje::plik_audio_odsluchu> dzwiek{
      [](IdProjektu) { return std::optional<std::string>(); }};
  ModelProbny model(OpisProjektu{.klipy = {{"a", plik, 0, 10000}, {"b", {}, 10000, 10001}},
                                 .montaz = MontazDto{.segments = {{0, 10000}}}});
  OdsluchMpv odsluch(model);
  odsluch.graj(0);
  // The position moves on even with no device to be heard on.
  EXPECT_TRUE(doczekaj([&] { return odsluch.pozycja().pozycja > 0.1; }));
  // This device writes the sound to `slychac`, so the file's appearance proves that the player has
  // opened the new configuration. Doubled braces are fmt's way of writing single ones.
  zapisz(katalog / "nowe",
         fmt::format("pcm.!default {{ type file slave.pcm {{ type null }} file {} }}", slychac));
  // Renaming puts another file with another number in place, so the change is noticed even within
  // the same second.
  std::filesystem::rename(katalog / "nowe",
                          karty);  // known by its time, in whole seconds, or number
  odsluch.stop();
  odsluch.graj(1);
  EXPECT_TRUE(doczekaj([&] { return std::filesystem::exists(slychac); }));
  ::unsetenv("ALSA_CONFIG_PATH");
}

// One recording of ten seconds in a single piece.
TEST(OdsluchMpv, FastCutHurriesInsideALongPiece) {
  uruchomRdzenProbny();
  const KatalogProbny katalog;
  const std::string plik = (katalog / "a.wav").string();
  ffmpeg("-f lavfi -i sine=d=10", plik);
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  const Podstawa<funkcje::plik_audio_odsluchu> dzwiek{
      [](IdProjektu) { return std::optional<std::string>(); }};
  ModelProbny model(OpisProjektu{.klipy = {{"a", plik, 0, 10000}, {"b", {}, 10000, 10001}},
                                 .montaz = MontazDto{.segments = {{0, 10000}}}});
  OdsluchMpv odsluch(model);
  Zycie zycie;
  // The highest speed seen in up to 300 rounds of 10 ms, ending early once it gets to 1.9. The
  // playhead is set from the player before dobierzTempo in each round, so that the speed is chosen
  // for the place that is sounding.
  const auto najszybciej = [&] {
    double tempo = 1;
    for (int i = 0; i < 300 && tempo < 1.9; ++i) {
      poczekaj(uplyw(zycie, 10ms));
      model.glowica.ustaw(odsluch.pozycja().pozycja);
      odsluch.dobierzTempo();
      tempo = std::max(tempo, odsluch.pozycja().tempo);
    }
    return tempo;
  };
  odsluch.zmienFastCut(true);
  odsluch.graj(0);
  EXPECT_GE(najszybciej(), 1.9);
  // With 1.4 seconds left the speed has to stay at 1 through all the rounds.
  odsluch.graj(8.6);  // too late for a change
  EXPECT_EQ(najszybciej(), 1);
}

}  // namespace
}  // namespace muravel::interfejs
