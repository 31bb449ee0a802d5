/*
 * Exports whole projects to real files and reads them back. The fixture writes recordings whose
 * loudness tells which second a sample came from, registers a project and runs wykonaj_eksport;
 * EksportSynchro adds cameras and a recorder lying on one time axis. PrzebiegEksportu is shared
 * between the export and its observers: progress comes out, the cancel goes in. Besides the
 * contents, the tests check that a failed, killed or cancelled export leaves earlier files and the
 * recordings as they were.
 */
#include "export/eksport.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <pugixml.hpp>
#include <thread>

#include "audio/wav.h"
#include "awarie.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "platforma/pliki.h"
#include "project/miejsca.h"
#include "synchro/na_osi.h"
#include "tekst_bledu.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::AnyOf;
using testing::Each;
using testing::ElementsAre;

constexpr std::int64_t sekunda = 8000;  // in samples

class Eksport : public testing::Test {
 protected:
  // Projects and working files go to folders inside the test's own directory, which exists by now
  // because members are built before this body runs.
  Eksport() { ustaw_miejsca(katalog / "projekty", katalog / "robocze"); }
  // The places are shared by the whole process, so they are reset while the directory still
  // exists.
  ~Eksport() override { ustaw_miejsca({}, {}); }

  // Each second is louder than the one before.
  fs::path nagranie(const fs::path& nazwa, double sekund = 4, std::uint32_t hz = sekunda) const {
    std::vector<float> probki(std::size_t(sekund * hz));
    // The division is a whole one: at 8000 Hz samples 8000 to 15999 get 0.2, and the fourth second
    // gets 0.4.
    for (std::size_t i = 0; i < probki.size(); ++i)
      probki[i] = 0.1f * static_cast<float>(1 + i / hz);
    // Names may contain folders, and writing to a name in use replaces that recording.
    fs::create_directories((katalog / nazwa).parent_path());
    zapisz_wav(Dzwiek{{probki}, hz}, FormatProbek::calkowite16, katalog / nazwa);
    return katalog / nazwa;
  }

  // A project of these recordings, joined when there are several.
  std::string projekt(const std::vector<fs::path>& nagrania) const {
    // The first recording is the source of the project, also when several are joined.
    Projekt opis{.nazwa = "Rozmowa"};
    ustaw_zrodlo(opis, nagrania.front());
    std::int64_t koniec = 0;
    if (nagrania.size() > 1)
      for (const fs::path& plik : nagrania) {
        // Every clip takes 4 s on the joined axis, whatever the length of its file, so the second
        // one starts at 32000.
        opis.klipy.push_back({.nazwa = nazwa_pliku(plik),
                              .sciezka = plik,
                              .r0 = koniec,
                              .r1 = koniec + 4 * sekunda});
        koniec += 4 * sekunda;
      }
    // The analysis is said to be at 8000 Hz. Edits count in these samples even when a file has
    // another rate.
    return nowy_projekt(katalog_projektow(), opis, {.sampleRate = sekunda}, {}).id;
  }

  RaportEksportu eksportuj(const ZlecenieEksportu& zlecenie) {
    // Only the cancel is taken back; the progress still holds the value of the run before.
    przebieg.anulowany = false;
    return wykonaj_eksport(zlecenie, przebieg);
  }

  const KatalogProbny katalog{w_pamieci()};
  PrzebiegEksportu przebieg;
};

// The second and the fourth second, with half a second of silence between them.
const std::vector<Seg> montaz{
    {sekunda, 2 * sekunda}, {0, sekunda / 2, true}, {3 * sekunda, 4 * sekunda}};

TEST_F(Eksport, OneRecordingGivesTheFileThatWasAskedFor) {
  struct Przypadek {
    const char* rodzaj;
    const char* podsumowanie;
    std::vector<std::string> argumenty;
  };
  // One project serves all kinds, so an export must not change what the next one reads.
  const std::string id = projekt({nagranie("a.wav")});
  for (const auto& [rodzaj, podsumowanie, argumenty] :
       {Przypadek{"wav", "{0}", {"16-bit, mono, 8 kHz"}},
        Przypadek{"m4a", "{0}", {"AAC, mono, 8 kHz"}},
        Przypadek{"fcp7", "{0} clips, hard cuts", {"2"}},
        Przypadek{"fcpxml", "{0} clips, hard cuts", {"2"}}}) {
    SCOPED_TRACE(rodzaj);
    const fs::path cel = katalog / fmt::format("cięcie.{}", rodzaj);
    // Separate files were asked for, but with a single recording the target keeps its name.
    const RaportEksportu raport = eksportuj(
        {.projekt = id, .segmenty = montaz, .rodzaj = rodzaj, .plik = cel, .osobno = true});
    EXPECT_THAT(raport.pliki, ElementsAre(cel));
    // The summary is a pattern and its values come apart from it, here as the only argument. The
    // timelines count 2 clips, without the inserted silence.
    EXPECT_EQ(raport.podsumowanie, podsumowanie);
    EXPECT_EQ(raport.argumenty, argumenty);
    EXPECT_EQ(przebieg.postep, 1);
  }
  CzytnikWav wav(katalog / "cięcie.wav");
  // One second, half a second of silence and one second make 2.5 s, or 20000 frames.
  EXPECT_EQ(wav.ramek(), 5 * sekunda / 2);
  // At 0.5 s the second second is heard, at 1.25 s the silence, at 2 s the fourth second. The
  // tolerance of 0.0001 covers the steps of 16-bit samples, about 0.00003.
  for (const auto& [gdzie, poziom] :
       {std::pair{sekunda / 2, 0.2f}, {5 * sekunda / 4, 0.0f}, {2 * sekunda, 0.4f}})
    EXPECT_THAT(wav.czytaj(gdzie, 100).front(), Each(testing::FloatNear(poziom, 1e-4f)));
}

// How loud it is at each of these seconds.
std::vector<float> glosnosci(const fs::path& wav, const std::vector<double>& sekundy) {
  // Reads one sample of the first channel at each time, using the file's own rate, and rounds to
  // hundredths so that the tests can compare for equality.
  CzytnikWav dzwiek(wav);
  std::vector<float> wynik;
  for (const double s : sekundy)
    wynik.push_back(
        std::round(dzwiek.czytaj(std::int64_t(s * dzwiek.czestotliwosc()), 1)[0][0] * 100) / 100);
  return wynik;
}

// The original took the place of a copy, and every piece of sound came from elsewhere.
TEST_F(Eksport, ALocatedFileIsHeardWhereItsCopyWasAnalysed) {
  const std::string jedno = projekt({nagranie("a.wav")}),
                    polaczone = projekt({katalog / "a.wav", nagranie("b.wav")});
  // The file both projects know is replaced by a shorter one at twice the rate. Their analyses
  // still count at 8000 Hz.
  nagranie("a.wav", 3.5, 2 * sekunda);
  const fs::path cel = katalog / "x.wav";
  eksportuj({.projekt = jedno, .segmenty = montaz, .rodzaj = "wav", .plik = cel});
  // Used directly in the new file, sample 8000 would be at 0.5 s and give 0.1. Converted to its
  // rate it is at 1 s, where 0.2 begins.
  EXPECT_THAT(glosnosci(cel, {0.5, 1.25, 1.9}), ElementsAre(0.2f, 0, 0.4f));
  eksportuj({.projekt = polaczone,
             .segmenty = {{2 * sekunda, 3 * sekunda}, {5 * sekunda, 6 * sekunda}},
             .rodzaj = "wav",
             .plik = cel});
  // The first range is the third second of a.wav. The second starts at 5 s, which is 1 s into
  // b.wav, hence 0.2.
  EXPECT_THAT(glosnosci(cel, {0.1, 0.9, 1.1, 1.9}), ElementsAre(0.3f, 0.3f, 0.2f, 0.2f));
}

// Half a copy made half an export, and it counted as saved.
TEST_F(Eksport, NamesARecordingThatEndsBeforeItsEdit) {
  const std::string jedno = projekt({nagranie("a.wav")}),
                    polaczone = projekt({nagranie("b.wav"), katalog / "a.wav"});
  // The short recording is once the only one and once the second of two, where its own start is at
  // 4 s on the axis.
  for (const auto& [id, poczatek] : {std::pair(jedno, std::int64_t{0}), {polaczone, 4 * sekunda}}) {
    nagranie("a.wav", 1.5);
    // Exports the first `koniec` seconds of a.wav, wherever it lies on the axis.
    const auto blad = [&](const char* rodzaj, double koniec) {
      return tekst_bledu([&] {
        eksportuj({.projekt = id,
                   .segmenty = {{poczatek, poczatek + std::int64_t(koniec * sekunda)}},
                   .rodzaj = rodzaj,
                   .plik = katalog / "x"});
      });
    };
    // Asking for 4 s of a file of 1.5 s must fail and name that file, also for a timeline, which
    // only refers to it. Asking for exactly what is there must work.
    for (const char* rodzaj : {"wav", "m4a", "fcp7"}) {
      EXPECT_EQ(blad(rodzaj, 4), "a.wav: urwany odczyt");
      EXPECT_EQ(blad(rodzaj, 1.5), "no failure");
    }
    nagranie("a.wav");
  }
}

TEST_F(Eksport, SurroundSoundHasItsOwnName) {
  // Six channels are reported as 5.1 by both kinds.
  zapisz_wav(Dzwiek{Kanaly(6, std::vector<float>(sekunda, 0.1f)), sekunda},
             FormatProbek::calkowite16, katalog / "a.wav");
  for (const auto& [rodzaj, opis] :
       {std::pair{"wav", "16-bit, 5.1, 8 kHz"}, {"m4a", "AAC, 5.1, 8 kHz"}})
    EXPECT_THAT(eksportuj({.projekt = projekt({katalog / "a.wav"}),
                           .segmenty = {{0, sekunda}},
                           .rodzaj = rodzaj,
                           .plik = katalog / "x"})
                    .argumenty,
                ElementsAre(opis));
}

TEST_F(Eksport, AacTakesSoundOfAnyRate) {
  constexpr int czestotliwosc = 192'000;
  zapisz_wav(Dzwiek{{std::vector<float>(czestotliwosc, 0.5f)}, czestotliwosc},
             FormatProbek::calkowite24, katalog / "a.wav");
  const std::string id = projekt({katalog / "a.wav"});
  // Replaces the analysis made by projekt, so that the edit counts in samples of the recording
  // itself: 48000 to 192000 is 0.75 s.
  zapisz_analize(katalog_projektow(), id, {.sampleRate = czestotliwosc});
  const fs::path cel = katalog / "x.m4a";
  // AAC goes no higher than 96 kHz, so the sound has to be converted and the report has to tell
  // the new rate.
  EXPECT_THAT(eksportuj({.projekt = id,
                         .segmenty = {{czestotliwosc / 4, czestotliwosc}},
                         .rodzaj = "m4a",
                         .plik = cel})
                  .argumenty,
              ElementsAre("AAC, mono, 96 kHz"));
  // AAC is stored in blocks of 1024 samples, so the length can't be expected to the sample.
  EXPECT_NEAR(sonduj(cel).trwanie, 0.75, 0.02);
}

TEST_F(Eksport, AFilmTakesSoundOfAnyRate) {
  constexpr std::int64_t czestotliwosc = 192'000;
  ffmpeg(
      "-f lavfi -i color=s=64x48:r=25:d=1 -f lavfi -i sine=r=192000:d=1 -c:v mjpeg -c:a pcm_s16le",
      katalog / "a.mov");
  const std::string id = projekt({katalog / "a.mov"});
  zapisz_analize(katalog_projektow(), id, {.sampleRate = czestotliwosc});
  const fs::path cel = katalog / "x.mp4";
  eksportuj({.projekt = id,
             .segmenty = {{czestotliwosc / 4, czestotliwosc}},
             .rodzaj = "h264",
             .plik = cel});
  EXPECT_EQ(sonduj(cel).dzwiek.front().czestotliwosc, 96'000U);
  // Each picture is shrunk to one grey pixel of one byte, so the number of bytes is the number of
  // pictures: 0.75 * 25 = 18.75, rounded up to 19.
  const std::string klatki = wynik_polecenia(fmt::format(
      "ffmpeg -v error -i '{}' -vf scale=1:1 -pix_fmt gray -f rawvideo -", cel.native()));
  EXPECT_EQ(klatki.size(), 19U);  // three quarters of a second
}

// Timelines of 26 frames a second fitted no program, and pictures that moved were lost.
TEST_F(Eksport, AFilmWithoutASteadyRateGetsAUsualOne) {
  // The expression chooses which frames remain, and vfr keeps their uneven times instead of
  // filling the holes. With 1 all of them stay and the rate is steady.
  const auto film = [&](const char* nazwa, int tempo, const char* wybor = "1") {
    ffmpeg(fmt::format("-f lavfi -i testsrc2=s=64x48:r={}:d=4 -f lavfi -i sine=d=4:r=8000 "
                       "-vf \"select='{}'\" -fps_mode vfr -c:v mpeg4 -c:a pcm_s16le",
                       tempo, wybor),
           katalog / nazwa);
    return katalog / nazwa;
  };
  // Exports a timeline and returns the frame rate written for its sequence.
  const auto klatki = [&](const std::vector<fs::path>& filmy, const std::vector<Seg>& edycja) {
    const std::string id = projekt(filmy);
    zapisz_analize(katalog_projektow(), id, {.sampleRate = sekunda, .duration = 4});
    zapisz_montaz_json(katalog_projektow(), id, {.segments = edycja});
    eksportuj({.projekt = id, .segmenty = edycja, .rodzaj = "fcp7", .plik = katalog / "x.xml"});
    pugi::xml_document dokument;
    EXPECT_TRUE(dokument.load_file((katalog / "x.xml").c_str()));
    return dokument.select_node("//sequence/rate/timebase").node().text().as_int();
  };
  // Losing every seventh of 30 frames leaves 25.7 a second, about 26; losing every tenth leaves
  // 27.
  for (const auto& [wybor, srednio] : {std::pair("mod(n,7)", 26), {"mod(n+5,10)", 27}}) {
    const fs::path nierowny = film("a.mov", 30, wybor);
    // 1001 isn't the start of a frame at the average rate, so nothing ties the edit to it and the
    // usual 30 is chosen.
    EXPECT_EQ(klatki({nierowny}, {{1001, 2 * sekunda}}), 30);
    const SiatkaKlatek dawna = *czas_klatki(srednio, sekunda);
    // Both edges lie on frames counted at the average rate, so that rate has to stay.
    EXPECT_EQ(klatki({nierowny}, {{dawna.poczatek(7), dawna.poczatek(31)}}), srednio)
        << "an edit left its frames";
  }
  // The frames of an edit say nothing about another camera.
  EXPECT_EQ(klatki({film("b.mov", 24), film("c.mov", 50)}, {{sekunda / 8, 5 * sekunda}}), 50);
}

// It once stood still, at 60 % of a long M4A for instance, and no test saw it.
TEST_F(Eksport, ProgressFollowsTheWork) {
  ffmpeg(
      "-f lavfi -i testsrc2=s=320x240:r=25:d=8 -f lavfi -i sine=r=8000:d=8 -c:v mjpeg "
      "-c:a pcm_s16le",
      katalog / "a.mov");
  const std::string id = projekt({katalog / "a.mov"});
  // Whoever watches sees these values or misses some.
  const auto postepy = [&](const char* rodzaj, std::size_t ile_razy) {
    // The run before left 1 here, which the observer would take for a value of this run.
    przebieg.postep = 0;
    std::vector<double> widziane{0};
    // The observer alone writes to the list while the export runs; it is read only after join.
    std::jthread obserwator([&](std::stop_token stop) {
      while (!stop.stop_requested())
        if (const double postep = przebieg.postep; postep != widziane.back())
          widziane.push_back(postep);
    });
    // Repeating the same 8 s makes the quick kinds last longer: 50 times for WAV are 400 s of
    // sound.
    eksportuj({.projekt = id,
               .segmenty = std::vector<Seg>(ile_razy, {0, 8 * sekunda}),
               .rodzaj = rodzaj,
               .plik = katalog / "x"});
    obserwator.request_stop();
    obserwator.join();
    return widziane;
  };
  for (const auto& [rodzaj, ile_razy] : {std::pair{"h264", 1}, {"m4a", 8}, {"wav", 50}}) {
    bool w_trakcie = false;
    // The observer may be too slow to catch a value in the middle, so one success in 20 runs is
    // enough. That the values never fall is checked in each run.
    for (int proba = 0; proba < 20 && !w_trakcie; ++proba) {
      const std::vector<double> widziane = postepy(rodzaj, ile_razy);
      EXPECT_TRUE(std::ranges::is_sorted(widziane)) << rodzaj;
      // Neither a jump from the start to the end nor a halt at 0.6 would pass this.
      w_trakcie = std::ranges::any_of(widziane, [](double x) { return x > 0.65 && x < 0.9; });
    }
    EXPECT_TRUE(w_trakcie) << rodzaj;
    EXPECT_EQ(przebieg.postep, 1);
  }
}

TEST_F(Eksport, ClipsCanHaveFilesOfTheirOwn) {
  const std::string id =
      projekt({nagranie("a.wav"), nagranie("1/b.c.wav"), nagranie("2/b.c.wav"), nagranie("d.wav")});
  // Of the first clip its last second, all of the next two, nothing of the last.
  const std::vector<Seg> segmenty{
      {3 * sekunda, 10 * sekunda}, {0, sekunda, true}, {10 * sekunda, 12 * sekunda}};
  ZlecenieEksportu zlecenie{.projekt = id,
                            .segmenty = segmenty,
                            .rodzaj = "wav",
                            .plik = katalog / "x.wav",
                            .osobno = true};
  const RaportEksportu osobno = eksportuj(zlecenie);
  // Only the extension is taken off, so the dot in b.c stays, and the second file of that name
  // gets a number.
  EXPECT_THAT(osobno.pliki,
              ElementsAre(katalog / "x_a.wav", katalog / "x_b.c.wav", katalog / "x_b.c_2.wav"));
  EXPECT_EQ(osobno.podsumowanie, "{0} files · one per clip");
  EXPECT_THAT(osobno.argumenty, ElementsAre("3"));
  EXPECT_EQ(naglowek_wav(katalog / "x_a.wav").ramek(), sekunda);
  // From the third clip come 8 to 10 and 10 to 12 s, together 4 s. The inserted second between
  // them isn't in its file, but it is in the joined one: 7 + 1 + 2 = 10.
  EXPECT_EQ(naglowek_wav(katalog / "x_b.c_2.wav").ramek(), 4 * sekunda);

  zlecenie.osobno = false;
  const RaportEksportu razem = eksportuj(zlecenie);
  EXPECT_THAT(razem.pliki, ElementsAre(zlecenie.plik));
  EXPECT_EQ(razem.podsumowanie, "{0} clips joined · {1} cuts");
  EXPECT_THAT(razem.argumenty, ElementsAre("4", "3"));
  EXPECT_EQ(naglowek_wav(zlecenie.plik).ramek(), 10 * sekunda);

  zlecenie.osobno = true, zlecenie.rodzaj = "fcpxml", zlecenie.plik = katalog / "bez";
  // A target without an extension still gets the clip's name, followed by a bare dot.
  EXPECT_EQ(eksportuj(zlecenie).pliki.front(), katalog / "bez_a.");
}

TEST_F(Eksport, RefusesWhatItCantDo) {
  const fs::path nagranie_ = nagranie("a.wav");
  fs::create_symlink(nagranie_, katalog / "skrót.wav");
  // Kept to show below that the refused exports didn't touch the recording.
  const std::string tresc = caly_plik(nagranie_);
  const std::string id = projekt({nagranie_});
  const auto blad = [&](const std::vector<Seg>& segmenty, const char* rodzaj, const fs::path& cel) {
    return tekst_bledu(
        [&] { eksportuj({.projekt = id, .segmenty = segmenty, .rodzaj = rodzaj, .plik = cel}); });
  };
  // Kinds are matched exactly, so capitals make an unknown one.
  EXPECT_EQ(blad(montaz, "WAV", katalog / "x"), "unknown export kind: WAV");
  // A name may have 255 bytes. This project has no picture either, so the message shows which of
  // the two is noticed first.
  EXPECT_EQ(blad(montaz, "h264", katalog / std::string(256, 'x')), "File name too long")
      << "before it looked for a picture";
  // Inserted silence alone is nothing to export, and that is found before the unknown kind.
  EXPECT_EQ(blad({{0, 100, true}}, "WAV", katalog / "x"), "There is nothing to export.");
  // The second name is a link to the recording, so comparing names wouldn't be enough.
  for (const char* cel : {"a.wav", "skrót.wav"})
    EXPECT_EQ(blad(montaz, "wav", katalog / cel),
              fmt::format("“{}” is a recording of this project. Choose another name.", cel));
  EXPECT_EQ(caly_plik(nagranie_), tresc);
  const std::string razem = projekt({nagranie_, nagranie("b.wav")});
  EXPECT_EQ(
      tekst_bledu([&] {
        // A joined project protects all its recordings, not only the first.
        eksportuj(
            {.projekt = razem, .segmenty = montaz, .rodzaj = "wav", .plik = katalog / "b.wav"});
      }),
      "“b.wav” is a recording of this project. Choose another name.");
}

// A joined clip that is away was left out of nothing, and had no name.
TEST_F(Eksport, AMissingClipIsNamed) {
  const std::string id = projekt({nagranie("a.wav"), nagranie("b.wav")});
  fs::remove(katalog / "b.wav");
  std::ofstream(katalog / "x") << "earlier";
  // Even for a film the missing file is what gets reported, although the clip that is left has no
  // picture.
  for (const char* rodzaj : {"wav", "m4a", "fcp7", "fcpxml", "h264"})
    EXPECT_EQ(tekst_bledu([&] {
                eksportuj({.projekt = id,
                           .segmenty = {{0, 8 * sekunda}},
                           .rodzaj = rodzaj,
                           .plik = katalog / "x"});
              }),
              Blad(bledy::zrodlo_niedostepne, {"b.wav"}).tekst());
  // Five failed exports have all left the earlier file alone.
  EXPECT_EQ(caly_plik(katalog / "x"), "earlier");
}

// A killed process left half a film there for ever.
TEST_F(Eksport, TakesAwayWhatAKilledOneLeft) {
  const std::string id = projekt({nagranie("a.wav")});
  const pid_t dawny = ::fork();
  // The child ends at once, without the cleanup of the test program it was copied from. After
  // waitpid its number belongs to no running process.
  if (dawny == 0) ::_exit(0);
  ::waitpid(dawny, nullptr, 0);
  // Leaves a file of the given age, runs an export to x.wav and tells whether the file is still
  // there.
  const auto zostaje = [&](const std::string& nazwa, std::chrono::hours wiek = {}) {
    std::ofstream(katalog / nazwa) << "half";
    fs::last_write_time(katalog / nazwa, fs::file_time_type::clock::now() - wiek);
    eksportuj({.projekt = id, .segmenty = montaz, .rodzaj = "wav", .plik = katalog / "x.wav"});
    return fs::exists(katalog / nazwa);
  };
  using std::chrono_literals::operator""h;
  // The name holds the target, the number of the process and a counter. For this export's own
  // target a dead process is reason enough to remove it.
  EXPECT_FALSE(zostaje(fmt::format("x.wav.{}-0.tmp", dawny)));
  EXPECT_FALSE(zostaje(fmt::format("x.wav.{0}-0.tmp.{0}-1.tmp", dawny)));
  // Another target's file goes only when it is also old.
  EXPECT_FALSE(zostaje(fmt::format("y.mov.{}-3.tmp", dawny), 30h));
  EXPECT_TRUE(zostaje(fmt::format("y.mov.{}-3.tmp", dawny)));  // maybe another computer's
  // Old and from a dead process, but it isn't named like an export.
  EXPECT_TRUE(zostaje(fmt::format("notes.{}-3.tmp", dawny), 30h));
  // The parent process is still running, so its file may be in use.
  EXPECT_TRUE(zostaje(fmt::format("x.wav.{}-9.tmp", ::getppid())));
  // Without a process number nobody can tell whose it is, so age doesn't matter.
  EXPECT_TRUE(zostaje("x.wav.tmp", 30h));
}

// Whenever the cancel comes: either the whole export is there, or nothing has changed.
TEST_F(Eksport, CancellingLeavesEarlierFiles) {
  const std::string id = projekt({nagranie("a.wav"), nagranie("b.wav")});
  const ZlecenieEksportu zlecenie{.projekt = id,
                                  .segmenty = {{0, 8 * sekunda}},
                                  .rodzaj = "wav",
                                  .plik = katalog / "x.wav",
                                  .osobno = true};
  // 0 cancels at the very start; the others come while the files are being made or put in place.
  for (const double od : {0.0, 0.4, 0.5, 0.9}) {
    SCOPED_TRACE(od);
    const std::vector cele{katalog / "x_a.wav", katalog / "x_b.wav"};
    for (const fs::path& cel : cele) std::ofstream(cel) << "earlier";
    // Not the fixture's: eksportuj clears the cancel before it starts and could lose one that came
    // early. So wykonaj_eksport is called directly with a fresh object.
    PrzebiegEksportu przebieg;
    std::thread anulowanie([&] {
      while (przebieg.postep < od) std::this_thread::yield();
      przebieg.anulowany = true;
    });
    const std::string blad = tekst_bledu([&] { wykonaj_eksport(zlecenie, przebieg); });
    anulowanie.join();
    for (const fs::path& cel : cele) {
      // Both files are measured by the same outcome, so one new file beside an earlier one fails.
      if (blad == "export cancelled")
        EXPECT_EQ(caly_plik(cel), "earlier");
      else
        EXPECT_EQ(naglowek_wav(cel).ramek(), 4 * sekunda) << blad;
    }
  }
  // Two recordings, two exports and the two folders set by the fixture make six.
  EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), testing::SizeIs(6)) << "something was left over";
}

TEST_F(Eksport, FailuresAndCrashesDestroyNothing) {
  const std::string id = projekt({nagranie("a.wav"), nagranie("b.wav")});
  const ZlecenieEksportu zlecenie{.projekt = id,
                                  .segmenty = {{0, 8 * sekunda}},
                                  .rodzaj = "fcp7",
                                  .plik = katalog / "x.xml",
                                  .osobno = true};
  // One target exists beforehand and the other doesn't, as replacing and creating can fail in
  // different ways.
  const fs::path zajety = katalog / "x_a.xml", wolny = katalog / "x_b.xml";
  for (const Awaria awaria : {Awaria::smierc, Awaria::pelny_dysk})
    uderzaj_przy_kazdej_zmianie(
        awaria, {.przygotuj =
                     [&] {
                       // The action is repeated for each place of failure, and an earlier round
                       // may have finished one of the files, so both are put back first.
                       std::ofstream(zajety) << "earlier";
                       fs::remove(wolny);
                     },
                 .dzialanie = [&] { eksportuj(zlecenie); },
                 .sprawdz =
                     [&](bool udane) {
                       // The closing tag is the last thing in a timeline, so a file that ends with
                       // it was written to the end.
                       const auto gotowy = testing::EndsWith("</xmeml>\n");
                       // After a failure the old file or a whole new one is fine, but no half. The
                       // matcher's type is spelled out because the two branches have different
                       // ones.
                       EXPECT_THAT(caly_plik(zajety), udane ? testing::Matcher<std::string>(gotowy)
                                                            : AnyOf("earlier", gotowy));
                       // After a failure the new file may be absent; if it is there, it has to be
                       // complete.
                       if (udane || fs::exists(wolny)) {
                         EXPECT_THAT(caly_plik(wolny), gotowy);
                       }
                     }});
}

// Adds a black camera A.mov, a white camera B.mov and the recorder C.wav, each 4 s long. Their
// colours and loudness show in the result which of them was used. eksportuj_synchro makes a new
// project from A.mov for each call, puts the given files on its axis, saves the edit and exports
// montaz to cel_.
class EksportSynchro : public Eksport {
 protected:
  EksportSynchro() {
    for (const auto& [kamera, kolor] : {std::pair{"A.mov", "black"}, {"B.mov", "white"}})
      ffmpeg(fmt::format("-f lavfi -i color={}:s=64x48:r=25:d=4 -f lavfi -i sine=d=4:r=8000 "
                         "-c:v mjpeg -c:a pcm_s16le",
                         kolor),
             katalog / kamera);
    nagranie("C.wav");
  }

  RaportEksportu eksportuj_synchro(const char* rodzaj, std::vector<PlikSynchro> synchro,
                                   const Montaz& edycja) {
    // The shared descriptions hold only names, as the directory differs from test to test.
    for (PlikSynchro& plik : synchro) plik.sciezka = katalog / plik.nazwa;
    Projekt opis = znajdz_projekt(katalog_projektow(), projekt({katalog / "A.mov"}));
    opis.synchro = std::move(synchro);
    // The axis is as long as the recordings, 32000 samples.
    opis.probekOsi = 4 * sekunda;
    zapisz_opis(katalog_projektow(), opis);
    // Has to be saved before the export: the request carries only the ranges, while tracks and
    // cameras come from the stored edit.
    zapisz_montaz_json(katalog_projektow(), opis.id, edycja);
    return eksportuj({.projekt = opis.id, .segmenty = montaz, .rodzaj = rodzaj, .plik = cel_});
  }

  pugi::xml_document fcp7(std::vector<PlikSynchro> synchro, const Montaz& edycja) {
    eksportuj_synchro("fcp7", std::move(synchro), edycja);
    pugi::xml_document dokument;
    EXPECT_TRUE(dokument.load_file((katalog / "x.xml").c_str()));
    return dokument;
  }

  // The same name for all kinds, films and sound included, unless a test sets another.
  fs::path cel_ = katalog / "x.xml";
  const PlikSynchro glowna{.nazwa = "A.mov", .off = 0, .s = 1, .obraz = true};
  const PlikSynchro druga{.nazwa = "B.mov", .off = 1, .s = 1};
  const PlikSynchro rejestrator{.nazwa = "C.wav", .off = 0, .s = 1, .doCiecia = true};
};

std::string pliki(const pugi::xml_document& dokument, const char* pozycje) {
  std::string nazwy;
  // Names come in the order of the document, with " off" after a clip that isn't enabled.
  // child_value returns a plain pointer, so the comparison needs a std::string.
  for (const pugi::xpath_node& nazwa : dokument.select_nodes(pozycje))
    nazwy += std::string(nazwa.node().child_value()) +
             (nazwa.parent().child_value("enabled") == std::string("TRUE") ? "; " : " off; ");
  return nazwy;
}

TEST_F(EksportSynchro, ARecorderBesideOneCameraIsHeard) {
  // Tracks are numbered from 1000 in the order of the files, so this mutes the camera's own sound.
  const auto dokument = fcp7({glowna, rejestrator}, {.sciezki = {{.trackID = 1000, .mute = true}}});
  EXPECT_EQ(pliki(dokument, "//video//clipitem/name"), "A.mov 1; A.mov 2; ");
  // Muted clips stay in the timeline, switched off, and montaz gives two clips for each file.
  EXPECT_EQ(pliki(dokument, "//audio//clipitem/name"),
            "A.mov 1 off; A.mov 2 off; C.wav 1; C.wav 2; ");
}

TEST_F(EksportSynchro, TheMainRecordingMayBeLocatedAtAnotherRate) {
  // Replaces A.mov by one with sound at 16000 Hz, while the project still counts at 8000.
  ffmpeg(
      "-f lavfi -i color=s=64x48:r=25:d=4 -f lavfi -i sine=d=4:r=16000 -c:v mjpeg -c:a pcm_s16le",
      katalog / "A.mov");
  eksportuj_synchro("wav", {glowna, rejestrator}, {.sciezki = {{.trackID = 1000, .mute = true}}});
  // The camera is muted, so these levels are the recorder's, taken from the right seconds.
  EXPECT_THAT(glosnosci(cel_, {0.5, 1.25, 1.9}), ElementsAre(0.2f, 0, 0.4f));
}

// The editor plays such a track, and the export left it out.
TEST_F(EksportSynchro, AMutedTrackInSoloIsHeard) {
  const auto dokument =
      fcp7({glowna, rejestrator},
           {.sciezki = {{.trackID = 1000}, {.trackID = 1001, .mute = true, .solo = true}}});
  // Solo outweighs mute on the same track, and it silences the other one, which wasn't muted.
  EXPECT_EQ(pliki(dokument, "//audio//clipitem/name"),
            "A.mov 1 off; A.mov 2 off; C.wav 1; C.wav 2; ");
}

TEST_F(EksportSynchro, ThePlanDecidesWhichCameraIsShown) {
  // The recorder is heard alone; the file nobody found a place for is left out, but keeps its
  // number.
  const auto dokument =
      fcp7({glowna, {.nazwa = "C.wav"}, druga, rejestrator},
           {.sciezki = {{.trackID = 1000}, {.trackID = 1002}, {.trackID = 1003, .solo = true}},
            .kamery = {{{0, 0}, {3, 1}}}});
  // The plan changes to camera 1 at 3 s: the first range, 1 to 2 s, shows A.mov and the second,
  // from 3 s, shows B.mov. Cameras are counted apart from tracks, as B.mov is camera 1 but has the
  // track 1002 here.
  EXPECT_EQ(pliki(dokument, "//video/track[last()]/clipitem/name"), "A.mov 1; B.mov 2; ");
  EXPECT_EQ(pliki(dokument, "//audio//clipitem/name"),
            "A.mov 1 off; A.mov 2 off; B.mov 1 off; B.mov 2 off; C.wav 1; C.wav 2; ");
}

// A camera that was recorded live doesn't know its length, or guesses it by its size. It was
// missing in picture and sound.
TEST_F(EksportSynchro, ACameraWithoutALengthIsThere) {
  for (const char* kodek : {"libvorbis", "pcm_s16le"}) {
    SCOPED_TRACE(kodek);
    ffmpeg(fmt::format("-f lavfi -i color=white:s=64x48:r=25:d=4 -f lavfi -i sine=d=4 -c:a {} "
                       "-f matroska -live 1",
                       kodek),
           katalog / "B.mov");
    // Makes sure that the file really is a hard one; with a correct length in it the rest would
    // prove nothing.
    EXPECT_GT(std::abs(sonduj(katalog / "B.mov").trwanie - 4), 1);
    EXPECT_NEAR(sonduj_z_dlugoscia(katalog / "B.mov").trwanie, 4, 0.03);
    const auto dokument = fcp7({glowna, druga}, {.kamery = {{{0, 0}, {3, 1}}}});
    EXPECT_EQ(pliki(dokument, "//video/track[last()]/clipitem/name"), "A.mov 1; B.mov 2; ");
    EXPECT_EQ(pliki(dokument, "//audio//clipitem/name"), "A.mov 1; A.mov 2; B.mov 1; B.mov 2; ");
  }
}

// An export once replaced a recorder's file.
TEST_F(EksportSynchro, NoRecordingIsReplaced) {
  fs::create_directory_symlink(katalog.sciezka(), katalog / "link");
  fs::create_symlink(katalog / "C.wav", katalog / "skrót.wav");
  // A hard link is the same file under another name, with no path that leads back to the first.
  fs::create_hard_link(katalog / "B.mov", katalog / "drugi.mov");
  const auto blad = [&](const fs::path& cel, const char* rodzaj) {
    // The fixture's target is changed, as eksportuj_synchro takes none.
    cel_ = cel;
    return tekst_bledu([&] { eksportuj_synchro(rodzaj, {glowna, druga, rejestrator}, {}); });
  };
  for (const char* cel :
       {"A.mov", "B.mov", "C.wav", "link/C.wav", "projekty/../C.wav", "skrót.wav", "drugi.mov"})
    for (const char* rodzaj : {"wav", "fcp7"}) {
      // Read before the attempt, because the export might have changed it even while reporting an
      // error.
      const std::string tresc = caly_plik(katalog / cel);
      EXPECT_THAT(blad(katalog / cel, rodzaj), testing::HasSubstr("is a recording of this project"))
          << cel;
      EXPECT_EQ(caly_plik(katalog / cel), tresc);
    }
  fs::remove(katalog / "C.wav");  // its drive may come back
  // The file is gone, so it can't be compared by content or identity; its place, reached through
  // the link, must be enough.
  EXPECT_THAT(blad(katalog / "link/C.wav", "wav"),
              testing::HasSubstr("is a recording of this project"));
}

// The guest's microphone was away, and the host's alone was exported as the whole podcast.
TEST_F(EksportSynchro, WhatIsMissingEndsItWhenItBelongsThere) {
  // Only the recorder is heard, and the second camera is seen from 3 s on.
  const Montaz montaz_{.sciezki = {{.trackID = 1000, .gain = 1, .mute = true},
                                   {.trackID = 1001, .gain = 1, .mute = true},
                                   {.trackID = 1002, .gain = 1}},
                       .kamery = {{{0, 0}, {3, 1}}}};
  Montaz bez_rejestratora = montaz_, bez_drugiej = montaz_;
  // With the recorder muted and the camera's sound switched on, a missing C.wav no longer matters
  // for what is heard.
  bez_rejestratora.sciezki[2].mute = true;
  bez_rejestratora.sciezki[0].mute = false;
  bez_drugiej.kameryWylaczone = {{1}};
  // Sound and film need only what is heard or seen in the edit. Timelines list muted and hidden
  // files too, so for them any missing one ends the export.
  const struct {
    const char *brakuje, *rodzaj;
    const Montaz& edycja;
    bool wychodzi;
  } przypadki[] = {
      {"C.wav", "wav", montaz_, false},           {"C.wav", "h264", montaz_, false},
      {"C.wav", "wav", bez_rejestratora, true},   {"C.wav", "h264", bez_rejestratora, true},
      {"C.wav", "fcp7", bez_rejestratora, false}, {"B.mov", "wav", montaz_, true},
      {"B.mov", "h264", montaz_, false},          {"B.mov", "h264", bez_drugiej, true},
      {"B.mov", "fcpxml", bez_drugiej, false}};
  for (const auto& [brakuje, rodzaj, edycja, wychodzi] : przypadki) {
    SCOPED_TRACE(fmt::format("{} {}", brakuje, rodzaj));
    std::ofstream(katalog / "x.xml") << "earlier";
    // Moved instead of removed, so that the next case can have it back.
    fs::rename(katalog / brakuje, katalog / "gdzie indziej");
    EXPECT_EQ(tekst_bledu([&] {
                eksportuj_synchro(rodzaj, {glowna, druga, rejestrator}, edycja);
              }),
              wychodzi ? "no failure" : Blad(bledy::zrodlo_niedostepne, {brakuje}).tekst());
    // The earlier file is replaced exactly when the export succeeds.
    EXPECT_EQ(caly_plik(katalog / "x.xml") == "earlier", !wychodzi);
    fs::rename(katalog / "gdzie indziej", katalog / brakuje);
  }
}

// Whoever couldn't load the tracks got the main recording's sound instead of the edit's.
TEST_F(EksportSynchro, TheEditKnowsWhatIsHeard) {
  eksportuj_synchro(
      "wav", {glowna, rejestrator},
      {.sciezki = {{.trackID = 1000, .gain = 1, .mute = true}, {.trackID = 1001, .gain = 0.5}}});
  // At 0.5 s the recorder has 0.2, and a gain of 0.5 makes that 0.1.
  EXPECT_THAT(CzytnikWav(katalog / "x.xml").czytaj(sekunda / 2, 100).front(),
              Each(testing::FloatNear(0.1f, 1e-3f)));
}

// Who asks for LT and gets Proxy under its name finds out when the film is graded.
TEST_F(EksportSynchro, AFilmHoldsWhatItIsCalled) {
  for (const auto& [rodzaj, zapisane, profil] :
       {std::tuple{"prores-proxy", "ProRes 422 Proxy, 64×48", "Proxy"},
        {"prores-lt", "ProRes 422 LT, 64×48", "LT"},
        {"prores-standard", "ProRes 422, 64×48", "Standard"},
        {"prores-hq", "ProRes 422 HQ, 64×48", "HQ"},
        {"prores-4444", "ProRes 4444, 64×48", "4444"},
        {"prores-xq4444", "ProRes 4444, 64×48", "4444"},
        {"h264", "H.264 10 Mb/s, 64×48, libx264", "High"}}) {
    EXPECT_THAT(eksportuj_synchro(rodzaj, {glowna}, {}).argumenty, ElementsAre(zapisane));
    // Asks the file itself, not the report, which profile it has; ffprobe ends its answer with a
    // line break.
    EXPECT_EQ(wynik_polecenia(fmt::format("ffprobe -v error -select_streams v -show_entries "
                                          "stream=profile -of default=nk=1:nw=1 '{}'",
                                          cel_.native())),
              profil + std::string("\n"));
  }
}

TEST_F(EksportSynchro, AFilmShowsTheSameCameras) {
  const Montaz plan{.kamery = {{{0, 0}, {3, 1}}}};
  // 1 s of A.mov and 0.5 s of silence are dark: 1.5 * 25 = 37.5, rounded up to 38 pictures. The
  // second of B.mov adds 25 bright ones.
  const std::string kolory = std::string(38, '-') + std::string(25, '#');  // a second of B at last
  for (const char* rodzaj : {"prores-lt", "h264"}) {
    eksportuj_synchro(rodzaj, {glowna, druga, rejestrator}, plan);
    std::string klatki;
    // One grey byte per picture, as a bright or a dark sign. Where char is signed a bright byte
    // would be negative, so it is cast before the comparison.
    for (const char piksel : wynik_polecenia(
             fmt::format("ffmpeg -v error -i '{}' -vf scale=1:1 -pix_fmt gray -f rawvideo -",
                         (katalog / "x.xml").native())))
      klatki += static_cast<unsigned char>(piksel) > 128 ? '#' : '-';
    EXPECT_EQ(klatki, kolory);
  }
}

}  // namespace
}  // namespace muravel
