/*
 * Checks the library of projects on disk: a folder for each project, with its description,
 * analysis and edit as JSON files. The first tests compare exact file contents and read them back,
 * the next ones feed in missing, damaged or foreign data and look at what is refused, repaired or
 * kept aside. The last part interrupts saving, creating and deleting by a sudden end or a full
 * disk, prepares the folder again for each try, and checks that the old or the new state is there
 * whole.
 */
#include "project/biblioteka.h"

#include <cmath>
#include <limits>

#include <unistd.h>

#include <gmock/gmock.h>

#include "awarie.h"
#include "katalog_probny.h"
#include "platforma/pliki.h"
#include "project/czas.h"
#include "projekt_probny.h"
#include "support/json.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::MatchesRegex;

// Gives the text of a library error, or "no failure" if the action ends well. An exception of
// another type isn't caught and fails the test.
template <class F>
std::string blad_biblioteki(F&& dzialanie) {
  try {
    dzialanie();
    return "no failure";
  } catch (const BladBiblioteki& blad) {
    return blad.tekst();
  }
}

std::vector<std::string> nazwy(const std::vector<Projekt>& projekty) {
  std::vector<std::string> wynik;
  for (const Projekt& projekt : projekty) wynik.push_back(projekt.nazwa);
  return wynik;
}

TEST(Biblioteka, ANewProjectIsAFolderWithItsDescription) {
  const KatalogProbny projekty;
  // Taken before the project is made, so the time of creation can't be earlier.
  const double przedtem = teraz_od_2001();
  Projekt opis{.nazwa = "Wywiad", .tryb = "scripted", .modelID = "korund", .trwanie = 90.5};
  ustaw_zrodlo(opis, "/nagrania/Żółw \"1\".wav");
  Projekt projekt = nowy_projekt(projekty.sciezka(), opis, analiza_probna(), montaz_probny());
  // The id has the form of a random UUID: version digit 4, then 8, 9, a or b at the start of the
  // fourth group.
  EXPECT_THAT(projekt.id, MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-"
                                       "[0-9a-f]{12}"));
  EXPECT_GE(projekt.utworzony, przedtem);
  EXPECT_EQ(znajdz_projekt(projekty.sciezka(), projekt.id), projekt);

  // Fixed times make the file's text predictable; the id is the one part still taken from the
  // project. The order of the keys belongs to what is checked.
  projekt.utworzony = 1, projekt.zmieniony = 2.5;
  zapisz_opis(projekty.sciezka(), projekt);
  EXPECT_EQ(caly_plik(projekty / projekt.id / "opis.json"),
            R"({"id":")" + projekt.id +
                R"(","nazwa":"Wywiad","utworzony":1.0,"zmieniony":2.5,)"
                R"("zrodloNazwa":"Żółw \"1\".wav","sciezka":"/nagrania/Żółw \"1\".wav",)"
                R"("tryb":"scripted","modelID":"korund","trwanie":90.5,"klipy":[]})");
}

TEST(Biblioteka, WritesTheEditWithItsNineKeys) {
  const KatalogProbny projekty;
  fs::create_directory(projekty / "a");
  zapisz_montaz_json(projekty.sciezka(), "a", montaz_probny(12.5));
  // The key cisza is written just for a segment that is a silence; the first segment goes without
  // it.
  EXPECT_EQ(caly_plik(projekty / "a/montaz.json"),
            R"({"segments":[{"r0":0,"r1":48000},{"r0":0,"r1":4800,"cisza":true}],"handMade":[],)"
            R"("playhead":12.5,"sciezki":[],"kolory":{},"przeniesione":[],"luz":0.0,)"
            R"("luzKonce":{},"luzPoczatki":{}})");
  EXPECT_EQ(wczytaj_montaz(projekty.sciezka(), "a"), montaz_probny(12.5));
}

TEST(Biblioteka, WritesTheAnalysis) {
  const KatalogProbny projekty;
  fs::create_directory(projekty / "a");
  zapisz_analize(projekty.sciezka(), "a", analiza_probna());
  // lo, hi and prob are written as one string each, while segments and words are lists of objects.
  // Reading the file back must give an equal analysis.
  EXPECT_EQ(
      caly_plik(projekty / "a/analiza.json"),
      R"({"name":"wywiad.wav","sampleRate":48000,"duration":2.0,"peakStep":512,"lo":"gP8=",)"
      R"("hi":"AH8=","prob":"AACAPgAAgD8=","segments":[{"r0":0,"r1":96000}],"cuts":[],)"
      R"("words":[{"w":"żółw","start":0.5,"end":1.0,"conf":0.9,"min_conf":0.8}],"silences":[],)"
      R"("noSpeech":[],"thresholds":{"pewne":0.0,"dobre":0.0,"wahanie":0.0},)"
      R"("fileConfidence":0.0,"mode":"scripted","modelID":"korund",)"
      R"("utterances":[{"start":0.5,"end":1.0,"text":"żółw","tokens":["żółw"],"nWords":1,)"
      R"("meanConf":0.0,"minConf":0.0,"script":[1,2,0.5]}],"takeGroups":[[0]]})");
  EXPECT_EQ(wczytaj_analize(projekty.sciezka(), "a"), analiza_probna());
}

TEST(Biblioteka, AMissingAnalysisAndABrokenOneAreToldApart) {
  const KatalogProbny projekty;
  const auto blad = [&] {
    return blad_biblioteki([&] { wczytaj_analize(projekty.sciezka(), "a"); });
  };
  EXPECT_EQ(blad(), "Ten projekt nie ma zapisanej analizy. Wrzuć materiał jeszcze raz.");
  zapisz(projekty / "a/analiza.json", R"({"name":""})");
  // The text is whole JSON, so the reader names the first key it lacks and the column where the
  // object ends, its 11th character.
  EXPECT_EQ(blad(), "biblioteka: zły JSON: missing field `sampleRate` at line 1 column 11");

  // The window was painting such a project for ever.
  AnalysisResult analiza = analiza_probna();
  // A rate of zero can be written but not read back: the check stands at the reading side, where
  // files from elsewhere arrive too.
  analiza.sampleRate = 0;
  zapisz_analize(projekty.sciezka(), "a", analiza);
  EXPECT_EQ(blad(), "biblioteka: zły JSON: invalid value of `sampleRate`");
}

TEST(Biblioteka, WhatAnAnalysisSaysOfNothingIsLeftOut) {
  const KatalogProbny projekty;
  AnalysisResult analiza = analiza_probna();
  analiza.duration = 1e300;
  // 96000 / 512 + 1 = 188 peaks of 512 samples cover 96256 samples, or 2.005 s at 48 kHz, which
  // replaces the impossible duration.
  analiza.lo = analiza.hi = std::vector<std::int8_t>(96000 / 512 + 1);
  analiza.segments.push_back({-5, std::int64_t{1} << 62});
  analiza.takeGroups = {{0, 7}, {std::uint64_t{1} << 63}};
  zapisz(projekty / "a/analiza.json", do_json(analiza));
  const AnalysisResult wczytana = wczytaj_analize(projekty.sciezka(), "a");
  EXPECT_NEAR(wczytana.duration, 2, 0.01);  // the peaks know it too
  // The start -5 becomes 0, and the huge end is cut to the length that the peaks show plus one
  // second: 96256 + 48000.
  EXPECT_THAT(wczytana.segments, ElementsAre(Seg{0, 96000}, Seg{0, 188 * 512 + 48000}));
  // The analysis has one utterance, so 0 is its one valid index. The others are left out, but a
  // group that becomes empty stays in its place.
  EXPECT_THAT(wczytana.takeGroups, ElementsAre(ElementsAre(0), ElementsAre()));
}

TEST(Biblioteka, ListsWhatHasAReadableDescriptionLatestChangeFirst) {
  const KatalogProbny katalog;
  const fs::path& projekty = katalog.sciezka();
  const auto dodaj = [&](const char* folder, double zmieniony) {
    wstaw_projekt(projekty, {.id = folder, .nazwa = folder, .zmieniony = zmieniony});
  };
  dodaj("starszy", 1);
  dodaj("nowszy", 2);
  // Three things that must not appear in the list: a folder with a broken description, a folder
  // without one, and a plain file.
  zapisz(projekty / "uszkodzony/opis.json", "{");
  fs::create_directory(projekty / "pusty");
  zapisz(projekty / "plik", "");
  EXPECT_THAT(nazwy(projekty_w_katalogu(projekty)), ElementsAre("nowszy", "starszy"));
  // A folder that doesn't exist gives an empty list, not an error.
  EXPECT_THAT(projekty_w_katalogu(projekty / "nie ma"), ElementsAre());
}

// A description that named another project's id made a delete hit that one.
TEST(Biblioteka, TheFolderNameIsTheIdWhateverTheDescriptionSays) {
  const KatalogProbny projekty;
  wstaw_projekt(projekty.sciezka(), {.id = "pierwszy"});
  fs::create_directory(projekty / "drugi");
  // The copied description still says "pierwszy", so the id has to come from the folder.
  fs::copy(projekty / "pierwszy/opis.json", projekty / "drugi/opis.json");
  EXPECT_EQ(znajdz_projekt(projekty.sciezka(), "drugi").id, "drugi");
}

TEST(Biblioteka, NothingOutsideTheProjectsFolderCanBeReachedThroughAnId) {
  const KatalogProbny katalog;
  const fs::path projekty = katalog / "projekty";
  // The foreign project lies beside the projects folder, where a path with ".." or a link could
  // lead.
  wstaw_projekt(katalog.sciezka(), {.id = "obcy"});
  fs::create_directory(projekty);
  fs::create_directory_symlink(katalog / "obcy", projekty / "dowiazanie");
  // Covers empty and relative names, a trailing slash, a link inside the folder, a byte that isn't
  // UTF-8 and an absolute path. The last needs its length of 3, or the string would end at the
  // zero byte.
  const std::vector<std::string> obce = {"",
                                         ".",
                                         "..",
                                         "../obcy",
                                         "a/../../obcy",
                                         "obcy/",
                                         "dowiazanie",
                                         "\xff",
                                         (katalog / "obcy").string(),
                                         std::string("a\0b", 3)};
  for (const std::string& id : obce) {
    // Deleting and writing must throw, while reading gives no description.
    EXPECT_THROW(usun_katalog_projektu(projekty, id), BladBiblioteki) << id;
    EXPECT_THROW(zapisz_opis(projekty, {.id = id}), BladBiblioteki) << id;
    EXPECT_FALSE(wczytaj_opis(projekty, id)) << id;
  }
  // The foreign project outlived all attempts to delete it, and the link to it isn't listed.
  EXPECT_TRUE(wczytaj_opis(katalog.sciezka(), "obcy"));
  EXPECT_THAT(projekty_w_katalogu(projekty), ElementsAre());
}

TEST(Biblioteka, FindsAFreeName) {
  const KatalogProbny katalog;
  const fs::path& projekty = katalog.sciezka();
  wstaw_projekt(projekty, {.id = "1", .nazwa = "A"});
  wstaw_projekt(projekty, {.id = "2", .nazwa = "A 2"});
  // "A" and "A 2" are taken, so counting goes on to 3. Names that differ in case are different, so
  // "a" is free as it is.
  EXPECT_EQ(wolna_nazwa_projektu(projekty, "A"), "A 3");
  EXPECT_EQ(wolna_nazwa_projektu(projekty, "a"), "a");
}

TEST(Biblioteka, DeletesAProjectWithEverythingInIt) {
  const KatalogProbny projekty;
  const Projekt projekt = projekt_probny(projekty.sciezka());
  usun_katalog_projektu(projekty.sciezka(), projekt.id);
  EXPECT_TRUE(fs::is_empty(projekty.sciezka()));
}

// It was written as null, which the reader refuses: the project was lost.
TEST(Biblioteka, ANumberThatIsNotFiniteFailsTheWriteAndKeepsTheOldFile) {
  const KatalogProbny katalog;
  const fs::path& projekty = katalog.sciezka();
  Projekt projekt = projekt_probny(projekty);
  // JSON has no infinity and no NaN. Each write below has to fail before the old file is replaced,
  // which the last check confirms for the whole project.
  projekt.trwanie = std::numeric_limits<double>::infinity();
  AnalysisResult analiza = analiza_probna();
  analiza.prob[1] = std::nanf("");
  EXPECT_THAT(blad_biblioteki([&] { zapisz_opis(projekty, projekt); }),
              HasSubstr("biblioteka: zły JSON: "));
  EXPECT_THROW(zapisz_montaz_json(projekty, projekt.id, montaz_probny(std::nan(""))),
               BladBiblioteki);
  EXPECT_THROW(zapisz_analize(projekty, projekt.id, analiza), BladBiblioteki);
  EXPECT_TRUE(jest_caly(projekty, projekt.id));
}

// An edit was saved where its project had just been moved away from, and nobody looked there again.
TEST(Biblioteka, WhatIsWrittenToAProjectThatIsGoneFails) {
  const KatalogProbny projekty;
  const Projekt projekt = projekt_probny(projekty.sciezka());
  fs::rename(projekty / projekt.id, projekty / "przeniesiony");
  EXPECT_THROW(zapisz_montaz_json(projekty.sciezka(), projekt.id, montaz_probny()), BladBiblioteki);
  EXPECT_THROW(zapisz_opis(projekty.sciezka(), projekt), BladBiblioteki);
  // A failed write mustn't make the folder anew either, or the moved project would seem to exist
  // in two places.
  EXPECT_FALSE(fs::exists(projekty / projekt.id));
}

// An edit that was only out of reach for a moment was overwritten by the next autosave.
TEST(Biblioteka, AnEditThatCannotBeReadIsKeptBesideTheNewOne) {
  const KatalogProbny projekty;
  // The first text isn't JSON at all; the second is, but lacks the keys of an edit. Both count as
  // unreadable and are kept under the next free number.
  for (const char* tresc : {"z nowszej wersji", "{}"}) {
    zapisz(projekty / "a/montaz.json", tresc);
    zapisz_montaz_json(projekty.sciezka(), "a", montaz_probny());
    EXPECT_EQ(wczytaj_montaz(projekty.sciezka(), "a"), montaz_probny());
  }
  EXPECT_EQ(caly_plik(projekty / "a/montaz-nieczytelny-1.json"), "z nowszej wersji");
  EXPECT_EQ(caly_plik(projekty / "a/montaz-nieczytelny-2.json"), "{}");
  // The edit on disk can be read now, so it is simply replaced and no third copy appears.
  zapisz_montaz_json(projekty.sciezka(), "a", montaz_probny(1));
  EXPECT_FALSE(fs::exists(projekty / "a/montaz-nieczytelny-3.json"));
}

// An inserted silence of years filled the disk with the first export, and a million pieces stopped
// the window.
TEST(Biblioteka, OfADamagedEditWhatIsSoundIsReadAndTheFileKept) {
  // s is one second at 48 kHz. The three good segments are a piece, an inserted silence and a
  // piece from earlier in the recording, so a reader that sorted or merged them would be noticed.
  constexpr std::int64_t ogromna = std::int64_t{1} << 62, s = 48000;
  const std::vector<Seg> dobre{{s, 2 * s}, {0, 2 * s, true}, {0, s}};
  struct Przypadek {
    const char* opis;
    std::vector<Seg> zapisane, wczytane;
  };
  std::vector<Seg> milion(1'000'000, Seg{0, 60 * s}), cisze(1'000'000, Seg{0, 2 * s, true});
  // Each case puts pieces that can't be right among the good ones: ends before starts, no length,
  // negative positions, or a silence of 2^62 samples. The good ones must come back in their order.
  for (const auto& [opis, zapisane, wczytane] : std::initializer_list<Przypadek>{
           {"reversed", {dobre[0], {9, 3}, {5, 5}, dobre[1], dobre[2]}, dobre},
           {"negative", {dobre[0], dobre[1], {-ogromna, s}, {-9, -3}}, dobre},
           {"a silence of years", {dobre[0], dobre[1], {0, ogromna, true}, dobre[2]}, dobre}}) {
    const KatalogProbny projekty;
    // The slack of -1e300 is damage as well, and is read as 0 in each case.
    const std::string plik = do_json(Montaz{.segments = zapisane, .luz = -1e300});
    zapisz(projekty / "a/montaz.json", plik);
    const auto montaz = wczytaj_montaz(projekty.sciezka(), "a");
    ASSERT_TRUE(montaz) << opis;
    EXPECT_EQ(montaz->segments, wczytane) << opis;
    EXPECT_EQ(montaz->luz, 0) << opis;
    // The first save finds the damaged file and keeps it aside unchanged. The second finds a sound
    // one, so there must be no second copy.
    for (int i = 0; i < 2; ++i) zapisz_montaz_json(projekty.sciezka(), "a", *montaz);
    EXPECT_EQ(caly_plik(projekty / "a/montaz-nieczytelny-1.json"), plik) << opis;
    EXPECT_FALSE(fs::exists(projekty / "a/montaz-nieczytelny-2.json")) << opis;
  }
  for (const auto& wiele : {milion, cisze}) {
    const KatalogProbny projekty;
    zapisz(projekty / "a/montaz.json", do_json(Montaz{.segments = wiele}));
    const auto montaz = wczytaj_montaz(projekty.sciezka(), "a");
    std::int64_t trwa = 0;
    for (const Seg& seg : montaz->segments) trwa += seg.r1 - seg.r0;
    // A million pieces of 60 s, or silences of 2 s (about 555 hours), must shrink to less than
    // four hours in all.
    EXPECT_LT(trwa, 4 * 3600 * s);
  }
}

TEST(Biblioteka, SaysWhatIsWrongWithASource) {
  const KatalogProbny katalog;
  const std::string dobry = katalog / "dobry.wav", brak = katalog / "nie ma.wav";
  zapisz(dobry, "");
  // Returns the message for a project with the given source path, or "no failure" if the source
  // can be read.
  const auto zrodlo = [](std::optional<std::string> sciezka) {
    return blad_biblioteki(
        [&] { sprawdz_zrodlo({.zrodloNazwa = "wywiad.wav", .sciezka = sciezka}); });
  };
  const std::string niedostepny =
      "„wywiad.wav” nie jest już dostępny. Plik został przeniesiony, usunięty albo leży na "
      "odpiętym dysku.";
  EXPECT_EQ(zrodlo(dobry), "no failure");
  EXPECT_EQ(zrodlo(std::nullopt), niedostepny);
  EXPECT_EQ(zrodlo(brak), niedostepny);
  // A folder exists but can't be read as a file, so the system's own reason is added to the
  // message.
  EXPECT_EQ(zrodlo(katalog.sciezka()),
            "„wywiad.wav” leży na miejscu, ale nie da się go otworzyć: Is a directory");
  // These two errors are built from their codes, without a file. A refused permission has its own
  // text, while a drive without a medium counts as a source that isn't there.
  EXPECT_EQ(BladBiblioteki::dostepu_zrodla("wywiad.wav", BladSystemu(EACCES)).tekst(),
            "„wywiad.wav” leży na miejscu, ale system nie pozwala go czytać.");
  EXPECT_EQ(BladBiblioteki::dostepu_zrodla("wywiad.wav", BladSystemu(ENOMEDIUM)).tekst(),
            niedostepny);

  Projekt synchro;
  EXPECT_THAT(pliki_synchro_projektu(synchro), ElementsAre());
  synchro.synchro = {{.nazwa = "a", .sciezka = dobry}, {.nazwa = "b", .sciezka = dobry}};
  // The same file may serve twice; the list keeps one entry for each sound, in order.
  EXPECT_THAT(pliki_synchro_projektu(synchro), ElementsAre(dobry, dobry));
  // One sound without a path fails the whole list, and the message names that sound, not the
  // project's source.
  synchro.synchro->back().sciezka.reset();
  EXPECT_THAT(blad_biblioteki([&] { pliki_synchro_projektu(synchro); }), HasSubstr("„b” nie"));
}

// They stayed for ever. Of two computers on one folder each took what the other was just writing.
TEST(Biblioteka, WhatEndedProcessesLeftGoesAndWhatIsBeingWrittenStays) {
  const KatalogProbny katalog;
  const fs::path& projekty = katalog.sciezka();
  const Projekt projekt = projekt_probny(projekty);
  // Linux gives process numbers below 4194304, so this one is never in use. The parent of the test
  // stands for another process that is alive.
  const std::string zakonczony = "4194304", zyje = std::to_string(::getppid());  // the first: none
  // Each path comes with whether it must still be there after the tidying. A temporary name
  // carries the number of the process that wrote it; a name without one, like moje.tmp, belongs to
  // the user.
  const std::vector<std::pair<fs::path, bool>> dawne = {
      {projekt.id + "/montaz.json." + zakonczony + ".tmp", false},
      {projekt.id + "/kolory/film.cube." + zakonczony + "-3.tmp", false},
      {projekt.id + "/montaz.json." + zyje + ".tmp", true},
      {"nowy." + zakonczony + "-0.tmp/opis.json", false},
      {"nowy." + zyje + "-0.tmp/opis.json", true},
      {"01234567-89ab-4def-8123-456789abcdef/analiza.json", true},  // its description was lost
      {"notatki/moje.tmp", true}};
  for (const auto& [plik, _] : dawne) zapisz(projekty / plik, "x");
  // What is written up to here is made to look old. The file below is written afterwards and stays
  // fresh.
  postarz(projekty);
  const fs::path drugi_komputer = projekty / (projekt.id + "/opis.json." + zakonczony + ".tmp");
  zapisz(drugi_komputer, "x");
  // Neither unfinished new projects nor the folder without a description count as projects.
  EXPECT_EQ(projekty_w_katalogu(projekty).size(), 1);
  posprzataj_projekty(projekty);
  for (const auto& [plik, zostaje] : dawne) EXPECT_EQ(fs::exists(projekty / plik), zostaje) << plik;
  // Its process isn't running here but may be on another computer, so a fresh file stays although
  // its number is unused.
  EXPECT_TRUE(fs::exists(drugi_komputer));
  EXPECT_TRUE(jest_caly(projekty, projekt.id));
}

// --- Crashes and full disks

class AwariaBiblioteki : public ::testing::TestWithParam<Awaria> {
 protected:
  const KatalogProbny katalog_{w_pamieci()};
  const fs::path projekty_ = katalog_ / "projekty";
  Projekt projekt_;

  void od_nowa() {
    fs::remove_all(projekty_);
    projekt_ = projekt_probny(projekty_);
  }
};
INSTANTIATE_TEST_SUITE_P(Kazda, AwariaBiblioteki,
                         ::testing::Values(Awaria::smierc, Awaria::pelny_dysk));

TEST_P(AwariaBiblioteki, ASaveLeavesTheOldOrTheNewEdit) {
  uderzaj_przy_kazdej_zmianie(
      GetParam(),
      {.przygotuj = [&] { od_nowa(); },
       .dzialanie = [&] { zapisz_montaz_json(projekty_, projekt_.id, montaz_probny(7)); },
       .sprawdz =
           [&](bool udane) {
             const auto montaz = wczytaj_montaz(projekty_, projekt_.id);
             // After a successful save the new edit must be there. The old one is accepted just
             // after a failure, and an unreadable or missing one fails in both cases.
             EXPECT_TRUE(montaz == montaz_probny(7) || (!udane && montaz == montaz_probny()));
           }});
}

TEST_P(AwariaBiblioteki, ASaveOverAnUnreadableEditKeepsItOnce) {
  uderzaj_przy_kazdej_zmianie(
      GetParam(),
      {.przygotuj =
           [&] {
             od_nowa();
             zapisz(projekty_ / projekt_.id / "montaz.json", "nieczytelny");
           },
       .dzialanie = [&] { zapisz_montaz_json(projekty_, projekt_.id, montaz_probny()); },
       .sprawdz =
           [&](bool) {
             // Stands for the next save after the interrupted one, which has to work whatever the
             // first left behind.
             zapisz_montaz_json(projekty_, projekt_.id, montaz_probny());
             EXPECT_EQ(wczytaj_montaz(projekty_, projekt_.id), montaz_probny());
             int zachowanych = 0;
             // Searches the files by content, since the interruption may have left the old text
             // under its own name or a new one. None would mean that it was lost, two that it was
             // kept twice.
             for (const auto& wpis : wpisy_katalogu(projekty_ / projekt_.id))
               zachowanych += !wpis.is_directory() && caly_plik(wpis) == "nieczytelny";
             EXPECT_EQ(zachowanych, 1);
           }});
}

// A half copy kept the original's id, and deleting it deleted the original. A full disk left new
// projects in the list that couldn't be opened.
TEST_P(AwariaBiblioteki, ANewProjectIsWholeOrNotThere) {
  // The two ways to add a project, as a copy of the one there and as a new one, have to meet the
  // same conditions.
  const std::function<void()> nowe[] = {
      [&] { zapisz_projekt_jako(projekty_, projekt_, "Kopia"); },
      [&] { nowy_projekt(projekty_, {.nazwa = "Nowy"}, analiza_probna(), montaz_probny()); }};
  for (const auto& dodaj : nowe)
    uderzaj_przy_kazdej_zmianie(
        GetParam(), {.przygotuj = [&] { od_nowa(); },
                     .dzialanie = dodaj,
                     .sprawdz =
                         [&](bool udane) {
                           const auto projekty = projekty_w_katalogu(projekty_);
                           // With the project from od_nowa there are two after success. After a
                           // failure there may be one, or two if the new one was complete already.
                           EXPECT_TRUE(projekty.size() == 2 || (!udane && projekty.size() == 1));
                           for (const Projekt& projekt : projekty) {
                             EXPECT_EQ(wczytaj_montaz(projekty_, projekt.id), montaz_probny());
                             EXPECT_EQ(wczytaj_analize(projekty_, projekt.id), analiza_probna());
                             // The name "Wywiad" and the original's id must go together, so
                             // neither a copy under that id nor the original under another name
                             // passes.
                             EXPECT_EQ(projekt.nazwa == "Wywiad", projekt.id == projekt_.id);
                           }
                           EXPECT_TRUE(jest_caly(projekty_, projekt_.id));
                           // A full disk gets its space back at once, a new start the rest.
                           postarz(projekty_);
                           // After a sudden end the leftovers wait for the tidying of the next
                           // start, which takes old ones, hence postarz. After a full disk they
                           // must be gone without it.
                           if (GetParam() == Awaria::smierc) posprzataj_projekty(projekty_);
                           // Counts the raw entries of the folder, so a leftover that the list of
                           // projects hides is found too.
                           EXPECT_EQ(wpisy_katalogu(projekty_).size(), projekty.size());
                         }});
}

// A full disk deleted for ever: its trash couldn't note where the project came from.
TEST_P(AwariaBiblioteki, ADeletedProjectIsInTheTrashOrStillThere) {
  const fs::path dane = katalog_ / "dane";
  uderzaj_przy_kazdej_zmianie(
      GetParam(),
      {.przygotuj =
           [&] {
             // The trash of the previous try has to go as well, or an earlier copy there would
             // look like the result of this one.
             od_nowa();
             fs::remove_all(dane);
           },
       .dzialanie =
           [&] {
             ::setenv("XDG_DATA_HOME", dane.c_str(), 1);
             // XDG_DATA_HOME, set just before, leads the trash into the test folder and away from
             // the user's own.
             usun_katalog_projektu(projekty_, projekt_.id);
           },
       .sprawdz =
           [&](bool udane) {
             // Trash/files holds the deleted items themselves. The project must be whole in one of
             // the two places, and after a success it must be in the trash.
             const bool w_koszu = fs::exists(dane / "Trash/files" / projekt_.id);
             EXPECT_TRUE(jest_caly(w_koszu ? dane / "Trash/files" : projekty_, projekt_.id));
             if (udane) EXPECT_TRUE(w_koszu);
           }});
}

}  // namespace
}  // namespace muravel
