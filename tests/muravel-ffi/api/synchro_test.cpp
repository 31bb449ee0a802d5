/*
 * Cuts recordings out of one generated conversation at known times and checks that synchronizing
 * finds those times again. Its result, a list of files with offsets, is passed on to the analysis,
 * which makes a project; the project is then asked for its tracks, its camera plan and the ranges
 * in which its recordings agree. The order of the files in the result matters throughout, because
 * the track numbers follow from it. Other tests cover recordings with a pause, input that can't be
 * synchronized and the time at which a recording was made.
 */
#include <gmock/gmock.h>

#include "audio/wav.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-core/synchro/rozmowa.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::Field;

// Twenty seconds of talk before two cameras; a sound recorder joins after five.
class Synchro : public testing::Test {
 protected:
  // Writes one channel at 16 kHz and returns its path. Empty samples are allowed and make a file
  // without any sound.
  std::string nagraj(const fs::path& nazwa, const std::vector<float>& dzwiek) const {
    zapisz_wav(Dzwiek{{dzwiek}, 16000}, FormatProbek::zmiennoprzecinkowe32, katalog / nazwa);
    return katalog / nazwa;
  }
  // The sound goes through dzwiek.wav, which the next call overwrites, so only the finished film
  // may be kept. The test picture has no end of its own; -shortest stops it with the sound.
  std::string nakrec(const fs::path& nazwa, const std::vector<float>& dzwiek) const {
    const std::string wav = nagraj("dzwiek.wav", dzwiek);
    ffmpeg("-i " + wav + " -f lavfi -i testsrc2=s=64x48:r=5 -c:a pcm_f32le -shortest",
           katalog / nazwa);
    return katalog / nazwa;
  }

  // Returns the whole stream of progress messages; the last one carries the result.
  static std::vector<PostepSynchro> synchronizuj(const std::vector<std::string>& pliki) {
    return zawolaj_strumien<funkcje::synchronizuj_pliki>(pliki);
  }

  // Members are initialised in the order of their declaration: the folder and the conversation
  // must stand before the recordings that are made from them.
  const KatalogProbny katalog;
  const std::vector<float> rozmowa = muravel::rozmowa(20);
  // The two numbers are the seconds of the conversation where a recording starts and ends. The
  // starts 0, 2 and 5 are the offsets that synchronizing has to find.
  const std::string kamera = nakrec("kamera.mkv", inny_mikrofon(rozmowa, 0, 20)),
                    druga = nakrec("druga.mkv", inny_mikrofon(rozmowa, 2, 19)),
                    rejestrator = nagraj("rejestrator.wav", inny_mikrofon(rozmowa, 5, 20));
};

TEST_F(Synchro, RecordingsOfOneShootBecomeAProject) {
  // A film without a sound track and a WAV without samples are both set aside by name; they don't
  // stop the others from being synchronized.
  ffmpeg("-f lavfi -i testsrc2=s=64x48:d=1", katalog / "nieme.mkv");
  const auto postepy =
      synchronizuj({rejestrator, katalog / "nieme.mkv", nagraj("puste.wav", {}), druga, kamera});
  EXPECT_EQ(postepy.front().etap, "opening files…");
  EXPECT_EQ(postepy[1].etap, "extracting rejestrator.wav");
  EXPECT_TRUE(std::ranges::is_sorted(postepy, {}, &PostepSynchro::ulamek));
  const WynikSynchro wynik = postepy.back().wynik.value();
  EXPECT_THAT(wynik.bezDzwieku, ElementsAre("nieme.mkv", "puste.wav"));
  // This isn't the order in which the files were given. Position i here becomes track 1000 + i in
  // the project, so the recorder is track 1001.
  ASSERT_THAT(wynik.pliki, ElementsAre(Field(&PlikSynchroDto::nazwa, "kamera.mkv"),
                                       Field(&PlikSynchroDto::nazwa, "rejestrator.wav"),
                                       Field(&PlikSynchroDto::nazwa, "druga.mkv")));
  // The reference defines the time line, so its offset and its factor are exact, while the others
  // are measured and may be 1 ms off.
  EXPECT_TRUE(wynik.pliki[0].wzorzec);
  EXPECT_EQ(wynik.pliki[0].off, 0);
  EXPECT_EQ(wynik.pliki[0].s, 1);
  EXPECT_NEAR(wynik.pliki[1].off.value(), 5, 1e-3);
  EXPECT_NEAR(wynik.pliki[2].off.value(), 2, 1e-3);
  // Only the recorder is marked for cutting. In the project below it is the track to analyse, and
  // the sound of both cameras is muted.
  EXPECT_THAT(wynik.pliki, ElementsAre(Field(&PlikSynchroDto::doCiecia, false),
                                       Field(&PlikSynchroDto::doCiecia, true),
                                       Field(&PlikSynchroDto::doCiecia, false)));

  const auto analiza = zawolaj_strumien<funkcje::analizuj_synchro>(
      NazwaProjektu{"Wywiad"}, wynik.pliki, true,
      OpcjeAnalizy{.tryb = "scripted", .modelID = "kelpa37f"});
  const IdProjektu id{analiza.back().projekt.value().id};
  EXPECT_TRUE(zawolaj<funkcje::ma_synchro>(id));
  const ProjektOtwarty projekt = zawolaj<funkcje::otworz_projekt>(id);
  EXPECT_EQ(projekt.zrodlo, kamera);
  EXPECT_NEAR(projekt.info.trwanie, 20, 0.1);
  // The analysed track comes first, before those with lower numbers, and it is also the file used
  // for listening.
  EXPECT_THAT(projekt.montaz->sciezki,
              ElementsAre(SciezkaMontazu{.trackID = 1001, .gain = 1, .doAnalizy = true},
                          SciezkaMontazu{.trackID = 1000, .gain = 1, .mute = true},
                          SciezkaMontazu{.trackID = 1002, .gain = 1, .mute = true}));
  EXPECT_TRUE(projekt.montaz->plan.value().zaMowca);

  // The editor finds the tracks that were placed for the analysis.
  const auto sciezki = zawolaj<funkcje::sciezki_projektu>(id);
  ASSERT_EQ(sciezki.size(), 3u);
  EXPECT_EQ(sciezki[0].opis, "rejestrator.wav");
  EXPECT_TRUE(sciezki[1].mute);
  EXPECT_EQ(zawolaj<funkcje::plik_audio_odsluchu>(id), sciezki[0].sciezka);
  // The recordings last 20, 17 and 15 s, yet their tracks have equally many frames: they were laid
  // on the common time line.
  for (const SciezkaInfo& sciezka : sciezki)
    EXPECT_EQ(naglowek_wav(sciezka.sciezka).ramek(), naglowek_wav(sciezki[0].sciezka).ramek());

  // The recorder's microphone belongs to camera 1, which is the wide one too, so the plan is
  // expected to begin with camera 1.
  const ZaMowcaDto za_mowca = zawolaj<funkcje::policz_za_mowca>(
      id, PlanKamerDto{.kameraMikrofonu = {{1001, 1}}, .kameraSzeroka = 1});
  ASSERT_EQ(za_mowca.aktywnosc.size(), 2u);  // of both cameras
  EXPECT_GT(std::ranges::max(za_mowca.aktywnosc[1]), 12);
  EXPECT_EQ(za_mowca.plan.kamery.front().kamera, 1);
}

TEST_F(Synchro, WhatWasPausedIsNotAllInSync) {
  const std::vector<float> dluga = muravel::rozmowa(120);
  // The recording runs from 5 to 70 s and goes on at 85 s, so it lasts 65 + 35 = 100 s. One offset
  // can't fit both parts: what follows the pause lies 15 s later in the conversation.
  std::vector<float> z_pauza = inny_mikrofon(dluga, 5, 70);
  std::ranges::copy(inny_mikrofon(dluga, 85, 120), std::back_inserter(z_pauza));
  std::vector<PlikSynchroDto> pliki =
      synchronizuj({nakrec("dluga.mkv", inny_mikrofon(dluga, 0, 120)),
                    nagraj("z pauza.wav", z_pauza), nakrec("z pauza.mkv", z_pauza)})
          .back()
          .wynik->pliki;
  const auto przerwane = zawolaj<funkcje::przerwane_nagrania>(pliki);
  ASSERT_EQ(przerwane.size(), 3u);
  // No range means that no interruption was found. For the others the range says where the offset
  // holds, in the time of the reference: from 5 s to about the pause at 70 s, found here with a
  // margin of 6 s.
  EXPECT_FALSE(przerwane[0]);
  EXPECT_NEAR(przerwane[1].value().start, 5, 0.1);
  EXPECT_NEAR(przerwane[1]->end, 66, 6);
  EXPECT_EQ(przerwane[2], przerwane[1]);

  // A camera was seen and heard with what was said later.
  const auto analiza = zawolaj_strumien<funkcje::analizuj_synchro>(
      NazwaProjektu{"Wywiad"}, pliki, true,
      OpcjeAnalizy{.tryb = "scripted", .modelID = "kelpa37f"});
  // A recording without a pause agrees from zero without end.
  const Zasieg caly{0, std::numeric_limits<double>::infinity()};
  EXPECT_THAT(zawolaj<funkcje::zgodne_nagrania>(IdProjektu{analiza.back().projekt.value().id}),
              ElementsAre(std::pair(1000, caly), std::pair(1001, *przerwane[1]),
                          std::pair(1002, *przerwane[2])));

  // When files can't be read there is no error, just no ranges; an empty answer alone doesn't
  // prove that a recording has no pause.
  for (std::size_t i : {1, 2}) pliki[i].sciezka = katalog / "brak";
  EXPECT_THAT(zawolaj<funkcje::przerwane_nagrania>(pliki), testing::Each(std::nullopt));
}

TEST_F(Synchro, SaysWhatIsMissing) {
  const std::string za_malo = "Synchronizing needs at least two files with sound.";
  EXPECT_EQ(tekst_bledu([&] { synchronizuj({}); }), za_malo);
  EXPECT_EQ(tekst_bledu([&] { synchronizuj({kamera}); }), za_malo);
  const auto analizuj = [&](const PlikSynchroDto& plik) {
    zawolaj_strumien<funkcje::analizuj_synchro>(NazwaProjektu{"a"}, std::vector{plik}, true,
                                                OpcjeAnalizy{.tryb = "scripted"});
  };
  // The file is marked for cutting but has no offset, so it was never placed and doesn't count as
  // a track. A factor s of zero, in the next call, is refused in the same way.
  EXPECT_EQ(tekst_bledu([&] { analizuj({.sciezka = kamera, .doCiecia = true}); }),
            "Select at least one track");
  EXPECT_EQ(tekst_bledu([&] {
              analizuj({.sciezka = kamera, .off = 0, .s = 0, .wzorzec = true, .doCiecia = true});
            }),
            "Select at least one track");

  const IdProjektu inny{probny_projekt()};
  // Asking whether a project is synchronized gives false even for an unknown one, whereas
  // computing the camera plan throws.
  EXPECT_FALSE(zawolaj<funkcje::ma_synchro>(inny));
  EXPECT_FALSE(zawolaj<funkcje::ma_synchro>(IdProjektu{"nieznany"}));
  EXPECT_EQ(tekst_bledu([&] { zawolaj<funkcje::policz_za_mowca>(inny, PlanKamerDto{}); }),
            "projekt bez synchronizacji");
}

TEST_F(Synchro, ARecordingHasATimeByItsOwnWordOrItsFile) {
  const std::string z_data = katalog / "z data.mkv", krotki = katalog / "krotki.wav";
  ffmpeg("-i " + kamera + " -c copy -metadata creation_time=2026-05-04T03:02:01Z", z_data);
  ffmpeg("-f lavfi -i sine=d=0.5", krotki);
  const auto okna = zawolaj<funkcje::okna_nagran>(
      std::vector<std::string>{z_data, rejestrator, krotki, katalog / "brak"});
  ASSERT_EQ(okna.size(), 4u);
  // The film's own creation_time is the start of its window, in seconds since 1970.
  EXPECT_EQ(okna[0].value().poczatek, 1777863721);
  // The WAV carries no time, so the file's last change is taken as its end, turned from
  // nanoseconds into seconds. The start lies its length of 20 - 5 = 15 s earlier.
  EXPECT_NEAR(okna[1].value().koniec, double(stan_pliku(rejestrator).zmieniony) / 1e9, 1e-3);
  EXPECT_NEAR(okna[1]->koniec - okna[1]->poczatek, 15, 0.01);
  // Half a second of sound gets no window, just like a file that isn't there. Both keep their
  // place in the list, so answers can be matched to paths by position.
  EXPECT_FALSE(okna[2]);
  EXPECT_FALSE(okna[3]);
}

}  // namespace
}  // namespace muravel
