/*
 * These tests follow sound from recordings and clips to what an edit plays and exports. Small WAV
 * files and films are made with known levels, passed through extraction, joining or mixing, and
 * then single frames are read back at places where the expected level is known. Decoded files go
 * to a working folder that later calls look in again, so several tests also check when such a file
 * may be reused.
 */
#include "project/material.h"

#include <gmock/gmock.h>

#include "media/robocze.h"
#include "muravel-core/audio/pliki_wav.h"
#include "muravel-core/media/polecenia.h"
#include "odsluch/sluchany_dzwiek.h"
#include "project/miejsca.h"
#include "project/otwarte.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::Pair;

class Material : public PlikiWav {
 protected:
  // The places for projects and working files are global, so each test points both at its own
  // temporary folder.
  Material() { ustaw_miejsca(katalog.sciezka(), katalog.sciezka()); }
  // Empty places bring back the defaults; otherwise the next test would inherit a folder that
  // belonged to this one.
  ~Material() override { ustaw_miejsca({}, {}); }

  // A file in a folder of its own, as cameras name theirs.
  fs::path klip(const std::string& folder, float poziom, std::uint32_t czestotliwosc = 48000) {
    fs::create_directory(katalog / folder);
    // One value per frame at the given rate makes each clip exactly one second long, whatever its
    // rate.
    return wav(folder + "/C0001.wav", {std::vector<float>(czestotliwosc, poziom)}, czestotliwosc);
  }
};

// Two cameras both call their first file C0001; the sound of one was once taken for the other's.
TEST_F(Material, ClipsOfOneNameAreJoinedAtTheFirstOnesRate) {
  const fs::path a = klip("a", 0.25), b = klip("b", 0.5, 44100), c = klip("c", 0.75);
  std::vector<std::pair<std::string, double>> etapy;
  const auto nagranie = wypakuj_dzwiek(
      {a, b, c}, {.postep = [&](std::string_view etap, double x) { etapy.emplace_back(etap, x); }});
  // Extraction runs from 0.02 over a span of 0.13, shared equally: the second of three clips
  // starts at 0.02 + 0.13 / 3. Joining is reported once, at 0.21.
  EXPECT_THAT(etapy,
              ElementsAre(Pair("extracting C0001.wav", 0.02),
                          Pair("extracting C0001.wav", testing::DoubleEq(0.02 + 0.13 / 3)),
                          Pair("extracting C0001.wav", testing::DoubleEq(0.02 + 0.13 * 2 / 3)),
                          Pair("joining clips", 0.21)));
  CzytnikWav razem(nagranie.wav);
  EXPECT_EQ(razem.czestotliwosc(), 48000U);
  // Bounds are frames of the joined file, each clip starting where the one before ends. The 44100
  // Hz clip also takes 48000 frames, since it is resampled to the first one's rate.
  EXPECT_EQ(nagranie.klipy, (std::vector<Klip>{{"C0001.wav", {}, a, 0, 48000},
                                               {"C0001.wav", {}, b, 48000, 96000},
                                               {"C0001.wav", {}, c, 96000, 144000}}));
  // Each position is the middle of one clip, 24000 frames from its edges, away from any ripple
  // that resampling leaves there.
  for (const auto& [gdzie, poziom] : {std::pair(24000, 0.25), {72000, 0.5}, {120000, 0.75}})
    EXPECT_NEAR(razem.czytaj(gdzie, 1)[0][0], poziom, 1e-3);

  // The same clips again are there already, in another order they aren't.
  const auto zapisano = fs::last_write_time(nagranie.wav);
  EXPECT_EQ(wypakuj_dzwiek({a, b, c}).wav, nagranie.wav);
  // An unchanged write time shows that the file was reused and not written again with the same
  // contents.
  EXPECT_EQ(fs::last_write_time(nagranie.wav), zapisano);
  EXPECT_NE(wypakuj_dzwiek({a, c, b}).wav, nagranie.wav);
}

// Of two people with a microphone each only the left one was heard after a mono clip; then both
// were, in the middle.
TEST_F(Material, JoinedClipsAreStereoUnlessAllAreAlike) {
  const std::vector<float> cisza(48000);
  const fs::path mono = klip("a", 0.25),
                 dwoje = wav("dwoje.wav", {cisza, std::vector<float>(48000, 0.5f)}),
                 dokola = wav("dokola.wav",
                              {cisza, cisza, std::vector<float>(48000, 0.5f), cisza, cisza, cisza});
  // Joins the clips and reads one frame from the middle of each. The values are listed clip by
  // clip and channel by channel, rounded to hundredths, so their number also tells how many
  // channels the result has.
  const auto probki = [](const std::vector<fs::path>& klipy) {
    CzytnikWav razem(wypakuj_dzwiek(klipy).wav);
    std::vector<float> probki;
    for (std::size_t i = 0; i < klipy.size(); ++i)
      for (const auto& kanal : razem.czytaj(24000 + std::int64_t(i) * 48000, 1))
        probki.push_back(std::round(kanal[0] * 100) / 100);
    return probki;
  };
  // The mono clip gets its level in both channels, while the stereo one keeps its silent left
  // side.
  EXPECT_THAT(probki({mono, dwoje}), ElementsAre(0.25f, 0.25f, 0, 0.5f));
  EXPECT_THAT(probki({dwoje, mono}), ElementsAre(0, 0.5f, 0.25f, 0.25f));
  EXPECT_THAT(probki({mono, mono}), ElementsAre(0.25f, 0.25f));
  // Two clips of six channels each stay as they are: 2 × 6 = 12 values.
  EXPECT_THAT(probki({dokola, dokola}), testing::SizeIs(12));
  // Layouts that differ are brought to stereo, so 2 × 2 = 4 values remain. The only sound is in
  // the third of six channels, the centre, which has to reach left and right equally.
  const auto srodek = probki({dokola, dwoje});
  EXPECT_THAT(srodek, testing::SizeIs(4));
  EXPECT_GT(srodek[0], 0.1f);
  EXPECT_EQ(srodek[0], srodek[1]);
}

TEST_F(Material, AClipThatWouldShiftTheOthersIsNamed) {
  const fs::path a = klip("a", 0.25), dwie = katalog / "dwie.mkv";
  // Mapping the same input twice gives a file with two audio tracks.
  ffmpeg(fmt::format("-i {0} -i {0} -map 0 -map 1 -c copy", a.string()), dwie);
  EXPECT_EQ(tekst_bledu([&] {
              wypakuj_dzwiek({a, dwie});
            }),
            "„dwie.mkv” has multiple audio tracks. When loading several clips at once, track "
            "selection is unavailable. Drop this file separately.");
  // A WAV with one channel and no frames is refused, as a clip of no length would have no part in
  // the joined sound.
  EXPECT_EQ(tekst_bledu([&] {
              wypakuj_dzwiek({a, wav("pusty.wav", Kanaly(1))});
            }),
            "One of the clips has no audio that could be read.");
  EXPECT_EQ(tekst_bledu([&] { wypakuj_dzwiek({a}, {.przerwanie = [] { return true; }}); }),
            "export cancelled");
  // The second clip has no path; both ways into the project's sources must name it in the error.
  const Projekt projekt{.klipy = {{.nazwa = "a", .sciezka = a}, {.nazwa = "b"}}};
  EXPECT_EQ(tekst_bledu([&] { dzwiek_projektu(projekt, {}); }), "klip b bez ścieżki");
  EXPECT_EQ(tekst_bledu([&] { zrodla_projektu(projekt); }), "klip b bez ścieżki");
}

TEST_F(Material, TheSoundOfAProjectIsItsRecordingOrAMixAsLong) {
  const fs::path nagranie = katalog / "Rozmowa.mkv";
  // Track 0 holds 0.25 at 48000 Hz and track 1 holds 0.5 at 44100 Hz, so level and rate show which
  // track was read.
  ffmpeg(fmt::format("-i {} -i {} -map 0 -map 1 -c copy", klip("a", 0.25).string(),
                     klip("b", 0.5, 44100).string()),
         nagranie);
  const OpisMediow opis = sonduj(nagranie);
  const Projekt projekt{.sciezka = nagranie, .trwanie = 1.5, .audioTrackID = 1};

  EXPECT_EQ(zrodla_projektu(projekt).opisy, std::vector{opis});
  const auto sciezka = dzwiek_projektu(projekt, {});  // the chosen track, at the first one's rate
  EXPECT_EQ(sciezka->czestotliwosc(), 48000U);
  EXPECT_NEAR(sciezka->czytaj(24000, 1)[0][0], 0.5, 1e-3);

  const std::string a = wav_sciezki(nagranie, opis, 0), b = wav_sciezki(nagranie, opis, 1);
  // The gains apply before summing: 0.25 × 1 + 0.5 × 0.5 = 0.5. The length comes from the project,
  // 1.5 s × 48000 = 72000 frames, so frame 60000 lies past both one-second tracks and is silent.
  const auto miks = dzwiek_projektu(projekt, {{a, 1}, {b, 0.5}});
  EXPECT_EQ(miks->ramek(), 72000);
  EXPECT_NEAR(miks->czytaj(24000, 1)[0][0], 0.5, 1e-3);
  EXPECT_EQ(miks->czytaj(60000, 1)[0][0], 0);

  const auto dluzej = dzwiek_projektu(
      projekt, {{a, 1}, {wav("dluzszy.wav", {std::vector<float>(72000, 0.25f)}), 1}});
  EXPECT_EQ(dluzej->czytaj(60000, 1)[0][0], 0.25f) << "silent since the first track's end";

  const fs::path wav = klip("c", 0.5);
  // A recording that is already a WAV is used in place, without a copy.
  EXPECT_EQ(wav_nagrania({.sciezka = wav}), wav);

  // Half a copy has taken the recording's place: the rest of the edit once was silent.
  const Projekt dluzszy{
      .zrodloNazwa = "Rozmowa.mkv", .sciezka = nagranie, .trwanie = 3, .audioTrackID = 1};
  // The tracks have 48000 frames but the edit expects 3 × 48000 = 144000. A read at 72000 still
  // gives silence, while one at 110000 fails with the recording's name.
  const auto reszta = dzwiek_projektu(dluzszy, {{a, 1}, {b, 0.5}});
  EXPECT_EQ(reszta->czytaj(72000, 9)[0][0], 0);
  EXPECT_EQ(tekst_bledu([&] { reszta->czytaj(110'000, 9); }), "Rozmowa.mkv: urwany odczyt");
}

// Edits of earlier versions were cut without the silence; what was heard had it nevertheless. And
// the copies that those versions had decoded served new edits, too.
TEST_F(Material, WhereSoundIsMissingAnEditGoesOnAsItWasCut) {
  constexpr std::int64_t s = 48000;
  const fs::path caly = katalog / "a.mov", film = katalog / "b.mov", wav = klip("a", 0.5);
  ffmpeg("-f lavfi -i testsrc2=s=32x32:d=6 -f lavfi -i sine=d=6:r=48000 -c:v mpeg4 -c:a aac", caly);
  // Drops the audio packets between seconds 2 and 3 and leaves their timestamps alone, so the film
  // has a hole in its sound while the pictures go on.
  ffmpeg(fmt::format("-i {} -c copy -bsf:a \"noise=drop='between(pts*tb,2,3)'\"", caly.string()),
         film);
  // Puts a decoded copy with the hole closed up, about 5 s long, under the working name for this
  // track, as if an earlier run had left it.
  zapisz_dzwiek_jako_wav(film, nazwa_pliku_roboczego(katalog_roboczy(), film, 1),
                         {.bez_przerw = true});
  // An edit of 6 s matches the film with its silence, one of 5 s matches the sound with the hole
  // closed up. The length decides which timeline applies.
  for (const std::int64_t sekund : {6, 5}) {
    for (const bool polaczone : {false, true}) {
      SCOPED_TRACE(fmt::format("{} s, joined: {}", sekund, polaczone));
      Projekt opis{.sciezka = film, .trwanie = double(sekund), .audioTrackID = 1};
      // The WAV follows straight after the film, so a wrong length of the film's sound would shift
      // it.
      if (polaczone)
        opis.klipy = {{"b", {}, film, 0, sekund * s}, {"a", {}, wav, sekund * s, (sekund + 1) * s}};
      const ZnalezionyProjekt projekt = znajdz_projekt(
          nowy_projekt(katalog_projektow(), opis,
                       {.sampleRate = s, .duration = double(sekund + int(polaczone))}, {})
              .id);
      // 4.9 s stays within the film's part of the edit for both lengths. Playback and export must
      // agree over all of it.
      const auto slyszany = dzwiek_do_sluchania(projekt, {}).zrodlo->czytaj(0, 49 * s / 10)[0];
      const auto eksport = dzwiek_projektu(projekt, {});
      EXPECT_THAT(eksport->czytaj(0, 49 * s / 10)[0],
                  testing::Pointwise(testing::FloatNear(3e-3f), slyszany));
      // A single sample of a sine may be close to zero, so 1000 frames are searched for a loud
      // one.
      const auto glosny = [&](std::int64_t od) {
        return std::ranges::any_of(std::span(slyszany).subspan(od, 1000),
                                   [](float x) { return std::abs(x) > 0.05f; });
      };
      // At 2.5 s the 6 s edit is inside the hole, while the 5 s edit has already moved on to the
      // sound after it. At 3.5 s both are loud.
      EXPECT_EQ(glosny(5 * s / 2), sekund == 5);
      EXPECT_TRUE(glosny(7 * s / 2));
      if (polaczone) EXPECT_NEAR(eksport->czytaj(sekund * s + 1000, 1)[0][0], 0.5, 1e-3);
    }
  }
}

// Every start of the program decoded such a film anew: its sound seemed to be missing an end.
TEST_F(Material, DecodedSoundServesWherePicturesGoOnWithoutIt) {
  const fs::path film = katalog / "a.mov";
  // The sound ends after 2 s and the pictures after 9 s, so the decoded file is much shorter than
  // the film.
  ffmpeg("-f lavfi -i testsrc2=s=32x32:d=9 -f lavfi -i sine=d=2:r=48000 -c:v mpeg4 -c:a pcm_s16le",
         film);
  const OpisMediow opis = sonduj(film);
  const fs::path dzwiek = wav_sciezki(film, opis, 1);
  const auto dawniej = fs::last_write_time(dzwiek) - std::chrono::hours(1);
  fs::last_write_time(dzwiek, dawniej);  // as if another run had decoded it
  EXPECT_EQ(wav_sciezki(film, opis, 1), dzwiek);
  EXPECT_EQ(fs::last_write_time(dzwiek), dawniej);
}

}  // namespace
}  // namespace muravel
