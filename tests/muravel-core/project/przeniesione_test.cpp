/*
 * Renames, replaces or removes recordings on disk, then shows odnajdz_nagrania() one file and
 * checks which paths in the project it rewrites. The recordings are made at 16 kHz in a trial
 * directory, so lengths in seconds turn into sample positions when multiplied by 16000. The
 * function changes the Projekt it is given, and its result tells whether the shown file was
 * accepted, not whether all the others were found. The first tests tell files apart by place and
 * length, the last ones by their sound too.
 */
#include "project/przeniesione.h"

#include <gmock/gmock.h>

#include "audio/szczyty.h"
#include "audio/wav.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-core/synchro/rozmowa.h"
#include "project/biblioteka.h"
#include "project/czas.h"
#include "project/miejsca.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

class Przeniesione : public testing::Test {
 protected:
  // The member katalog is ready here although it is declared further down, since members are built
  // before the constructor's body runs. The places hold for the whole process, so the destructor
  // has to put them back for the next test.
  Przeniesione() { ustaw_miejsca(katalog / "projekty", katalog / "robocze"); }
  ~Przeniesione() override { ustaw_miejsca({}, {}); }

  // Takes a path inside the trial directory, makes its parent folders and returns the full path. A
  // file already there is replaced, which some tests use to put another recording under the same
  // name.
  fs::path nagraj(const fs::path& nazwa, const std::vector<float>& dzwiek) const {
    fs::create_directories((katalog / nazwa).parent_path());
    zapisz_wav(Dzwiek{{dzwiek}, 16000}, FormatProbek::calkowite16, katalog / nazwa);
    return katalog / nazwa;
  }
  fs::path cisza(const fs::path& nazwa, double sekund) const {
    // Zeros are silence: 3.5 seconds become 56000 samples.
    return nagraj(nazwa, std::vector<float>(std::size_t(sekund * 16000)));
  }

  // Of a sound at 16 kHz.
  static AnalysisResult analiza(const std::vector<float>& dzwiek = {}) {
    // The 200 here and the peakStep below belong together, as 16000 / 200 = 80; changing one alone
    // would put the peaks at the wrong times.
    SzczytyFali fala = szczyty_bloku(dzwiek, 16000, 200);
    return {.sampleRate = 16000, .peakStep = 80, .lo = fala.lo, .hi = fala.hi};
  }

  const KatalogProbny katalog{w_pamieci()};
};

// Only one was found, and ten joined clips couldn't be located at all.
TEST_F(Przeniesione, JoinedClipsAreFoundBesideTheOneThatIsShown) {
  // Lays the clips end to end: 3 s take samples 0 to 48000, 5 s go on to 128000 and 4 s to 192000.
  // The files are made under "old" anew at each call, as the loop below renames that folder and
  // then deletes it.
  const auto nowy_projekt = [&] {
    Projekt projekt;
    std::int64_t koniec = 0;
    for (const auto& [nazwa, sekund] :
         {std::pair{"old/day/a.wav", 3}, {"old/day/card/b.wav", 5}, {"old/c.wav", 4}}) {
      const fs::path plik = cisza(nazwa, sekund);
      projekt.klipy.push_back(
          {plik.filename(), {}, plik.string(), koniec, koniec + sekund * 16000});
      koniec += sekund * 16000;
    }
    ustaw_zrodlo(projekt, *projekt.klipy.front().sciezka);
    return projekt;
  };
  // The project's own path comes first and the clips follow, so the first clip's file is listed
  // twice.
  const auto gdzie = [&](const Projekt& projekt) {
    std::vector<std::string> wynik{
        fs::path(*projekt.sciezka).lexically_relative(katalog.sciezka())};
    for (const Klip& klip : projekt.klipy)
      wynik.push_back(fs::path(*klip.sciezka).lexically_relative(katalog.sciezka()));
    return wynik;
  };
  // The three files lie in a folder, in one below it and in the one above it, so the search from
  // the shown file has to go both down and up.
  for (const char* wskazany : {"new/day/a.wav", "new/day/card/b.wav", "new/c.wav"}) {
    Projekt projekt = nowy_projekt();
    fs::rename(katalog / "old", katalog / "new");
    EXPECT_TRUE(odnajdz_nagrania(projekt, analiza(), katalog / wskazany));
    EXPECT_THAT(gdzie(projekt),
                ElementsAre("new/day/a.wav", "new/day/a.wav", "new/day/card/b.wav", "new/c.wav"));
    fs::remove_all(katalog / "new");
  }

  // Another recording of that name stays where it is, and none is taken for the one asked for.
  Projekt projekt = nowy_projekt();
  fs::rename(katalog / "old", katalog / "new");
  // The project remembers 5 seconds for this clip, and the file that now has its name lasts 3.5.
  cisza("new/day/card/b.wav", 3.5);
  // Refused, although name and place are right, and the project's path stays as it was.
  EXPECT_FALSE(odnajdz_nagrania(projekt, analiza(), katalog / "new/day/card/b.wav"));
  EXPECT_EQ(projekt.sciezka, katalog / "old/day/a.wav");
  // Success doesn't need all clips: a.wav and c.wav get their new paths, while b.wav keeps the old
  // one.
  EXPECT_TRUE(odnajdz_nagrania(projekt, analiza(), katalog / "new/c.wav"));
  EXPECT_THAT(gdzie(projekt),
              ElementsAre("new/day/a.wav", "new/day/a.wav", "old/day/card/b.wav", "new/c.wav"));
}

// A copy was broken off, or the next memory card had the same names: nothing was missing.
TEST_F(Przeniesione, AFileThatBecameShorterCanBeLocated) {
  // The path exists, but its file lasts 5 seconds and the project 10, so a check for existence
  // alone would find nothing amiss.
  Projekt projekt{.zrodloNazwa = "a.wav", .sciezka = cisza("a.wav", 5), .trwanie = 10};
  EXPECT_FALSE(odnajdz_nagrania(projekt, analiza(), katalog / "a.wav"));
  EXPECT_TRUE(odnajdz_nagrania(projekt, analiza(), cisza("whole/a.wav", 10)));
  EXPECT_EQ(projekt.sciezka, katalog / "whole/a.wav");
}

// Such a film was taken for another one.
TEST_F(Przeniesione, PicturesMayGoOnWhenTheSoundHasEnded) {
  const fs::path film = katalog / "a.mov";
  // The pictures last 8 seconds and the sound 5.
  ffmpeg("-f lavfi -i testsrc2=s=32x32:d=8 -f lavfi -i sine=d=5 -c:v mpeg4 -c:a pcm_s16le", film);
  // A project of 5 seconds fits the length of the sound. One of 6.5 seconds is 1.5 away from both
  // lengths and has to be refused.
  for (const auto& [trwanie, ten_sam] : {std::pair(5.0, true), {6.5, false}}) {
    Projekt projekt{.zrodloNazwa = "a.mov", .sciezka = "/gone/a.mov", .trwanie = trwanie};
    EXPECT_EQ(odnajdz_nagrania(projekt, analiza(), film), ten_sam) << trwanie;
  }
}

// The project doesn't know how long those were that were lined up with its main recording.
TEST_F(Przeniesione, SynchronisedRecordingsAreToldApart) {
  const std::vector<float> dzwiek = rozmowa(20);
  // The 2 is also the off that the project below gives to this recording, so the peaks of both
  // agree once they are lined up.
  const auto gosc = [&](const char* nazwa) { return nagraj(nazwa, inny_mikrofon(dzwiek, 2, 19)); };
  nagraj("old/host.wav", dzwiek);
  gosc("old/mics/guest.wav");
  // trwanie describes host.wav alone; nothing here tells the length of guest.wav. The recordings
  // are written before utworzony is taken, so their file times are not later than the project.
  const Projekt przed{
      .utworzony = teraz_od_2001(),
      .zrodloNazwa = "host.wav",
      .sciezka = katalog / "old/host.wav",
      .trwanie = 20,
      .synchro = {
          {{.nazwa = "host.wav",
            .sciezka = katalog / "old/host.wav",
            .off = 0,
            .s = 1,
            .obraz = true},
           {.nazwa = "guest.wav", .sciezka = katalog / "old/mics/guest.wav", .off = 2, .s = 1}}}};
  fs::rename(katalog / "old", katalog / "new");
  // Starts from a fresh copy of the project each time and shows the main recording, which must be
  // accepted in any case. The result tells whether the other recording was found along with it.
  const auto znaleziony = [&] {
    Projekt projekt = przed;
    EXPECT_TRUE(odnajdz_nagrania(projekt, analiza(dzwiek), katalog / "new/host.wav"));
    EXPECT_EQ(projekt.sciezka, katalog / "new/host.wav");
    EXPECT_EQ(projekt.synchro->at(0).sciezka, projekt.sciezka);
    return projekt.synchro->at(1).sciezka == katalog / "new/mics/guest.wav";
  };
  EXPECT_TRUE(znaleziony());
  // Writing it again gives it a file time later than the project, so its time can't prove that it
  // is the same one, but its sound still does.
  gosc("new/mics/guest.wav");  // copied without its time
  EXPECT_TRUE(znaleziony());
  // Another conversation under the same name and in the same place: the path of guest.wav has to
  // stay the old one.
  nagraj("new/mics/guest.wav", rozmowa(11, 2));
  EXPECT_FALSE(znaleziony());

  Projekt projekt = przed;
  // Without the main recording the other one can still be located by itself; the project's own
  // path then stays where it pointed before.
  fs::remove(katalog / "new/host.wav");
  gosc("new/mics/guest.wav");
  EXPECT_TRUE(odnajdz_nagrania(projekt, analiza(dzwiek), katalog / "new/mics/guest.wav"));
  EXPECT_EQ(projekt.sciezka, przed.sciezka);
}

// Every card has its C0001: the first file that was shown once became all of them.
TEST_F(Przeniesione, RecordingsOfOneNameAreToldApartByTheirSound) {
  // Cuts the 20 seconds at sample 160000, which is 10 seconds at 16 kHz, so both halves have equal
  // length and length alone can't tell them apart.
  const std::vector<float> dzwiek = rozmowa(20), pierwszy(dzwiek.begin(), dzwiek.begin() + 160000),
                           drugi(dzwiek.begin() + 160000, dzwiek.end());
  const std::string a = katalog / "A/C1.wav", b = katalog / "B/C1.wav", c = katalog / "C/C1.wav";
  const Projekt kamery{
      .zrodloNazwa = "C1.wav",
      .sciezka = a,
      .trwanie = 20,
      .synchro = {{{.nazwa = "C1.wav", .sciezka = a, .off = 0, .s = 1, .obraz = true},
                   {.nazwa = "C1.wav", .sciezka = b, .off = 1, .s = 1},
                   {.nazwa = "C1.wav", .sciezka = c, .off = 1.5, .s = 1}}}};
  // The two halves joined: the second clip starts at 160000, where the first one ends.
  const Projekt klipy{.zrodloNazwa = "C1.wav",
                      .sciezka = a,
                      .klipy = {{"C1.wav", {}, a, 0, 160000}, {"C1.wav", {}, b, 160000, 320000}}};
  struct Przypadek {
    Projekt projekt;
    std::vector<std::vector<float>> pliki;  // in "1", "2" and so on
  };
  for (const auto& [przed, pliki] :
       {Przypadek{kamery, {dzwiek, inny_mikrofon(dzwiek, 1, 20), inny_mikrofon(dzwiek, 1.5, 20)}},
        {klipy, {pierwszy, drugi}}}) {
    std::vector<std::string> nowe;
    // The folder's number is taken before the path is added, so the first file goes to "1" and the
    // second to "2".
    for (const auto& plik : pliki)
      nowe.push_back(nagraj(std::to_string(nowe.size() + 1) + "/C1.wav", plik));
    // As long as the recordings it could be mistaken for: 20 seconds for the cameras, 10 for the
    // clips. Its sound has to give it away.
    const std::string obcy = nagraj("last week/C1.wav", rozmowa(przed.synchro ? 20 : 10, 5));

    Projekt projekt = przed;
    const auto wskaz = [&](const std::string& plik) {
      return odnajdz_nagrania(projekt, analiza(dzwiek), plik);
    };
    // Each project here has either clips or synchronised recordings, so place i in this list
    // belongs to nowe[i].
    const auto gdzie = [&] {
      std::vector<std::string> wynik;
      for (const Klip& klip : projekt.klipy) wynik.push_back(*klip.sciezka);
      if (projekt.synchro)
        for (const PlikSynchro& plik : *projekt.synchro) wynik.push_back(*plik.sciezka);
      return wynik;
    };
    EXPECT_FALSE(wskaz(obcy));
    // The second one is shown first: it must take its own place, not the first free entry with
    // that name.
    EXPECT_TRUE(wskaz(nowe[1]));
    EXPECT_EQ(gdzie()[0], a);
    EXPECT_EQ(gdzie()[1], nowe[1]);
    // Its entry has been filled, and no other one may accept it.
    EXPECT_FALSE(wskaz(nowe[1]));
    // The same project goes on from call to call, so at the end all paths are new, and the main
    // path has followed its recording.
    for (const std::string& plik : nowe)
      if (plik != nowe[1]) EXPECT_TRUE(wskaz(plik));
    EXPECT_EQ(gdzie(), nowe);
    EXPECT_EQ(projekt.sciezka, nowe[0]);
  }
}

}  // namespace
}  // namespace muravel
