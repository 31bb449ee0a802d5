/*
 * Tests the life of a project: opening, saving, renaming, copying, deleting and finding its
 * recording again. Most calls go through the client as the editor makes them, and the files on
 * disk are changed by hand where damage, loss or another program is played. Several programs may
 * work on one project, so a save can state which edit it is based on, and locks in the data folder
 * guard the steps from reading to writing. Deleting also has to clear what lies outside the
 * project's folder, and leave alone what belongs to others.
 */
#include <gmock/gmock.h>

#include <sys/stat.h>

#include <fstream>
#include <future>
#include <thread>

#include "audio/wav.h"
#include "doczekaj.h"
#include "katalog_probny.h"
#include "media/robocze.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "muravel-ffi/src/api/projekty.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "project/porzadki.h"
#include "project/zmiany.h"
#include "tekst_bledu.h"
#include "upload/paczka.h"
#include "wspolne/bledy.h"
#include "wypelniacz.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::Field;

ProjektOtwarty otworz(const std::string& id) {
  return zawolaj<funkcje::otworz_projekt>(IdProjektu{id});
}
void zapisz(const std::string& id, const MontazDto& montaz) {
  zawolaj<funkcje::zapisz_montaz>(IdProjektu{id}, montaz);
}

const PlanKamer plan{.kamery = {{0, 1}}, .kameraMikrofonu = {{1001, 0}}, .zaMowca = true};

// Every list of slack is in the order of its keys' decimal texts.
const MontazDto pelny_montaz{
    .segments = {{0, 2000}, {0, 500, true}, {6000, 9000}},
    .handMade = {2000},
    .playhead = 1.5,
    .review = Odsluch{.heard = {{0, 10}}, .playSeconds = 3, .undos = 2},
    .sciezki = {{.trackID = 1, .gain = 0.5f, .solo = true, .doAnalizy = true}},
    .kolory = {{"0", "zachód.cube"}},
    .przeniesione = {6000},
    .luz = 0.2,
    .luzKonce = {{-5, 1}, {100000, 100100}, {96000, 96100}},
    .luzPoczatki = {{6000, 5900}},
    .plan = plan};

TEST(Projekty, AnOpenedProjectHasWhatWasSaved) {
  const std::string id = probny_projekt();
  std::filesystem::remove(katalog_projektow() / id / "montaz.json");
  const ProjektOtwarty nowy = otworz(id);
  // No edit is told apart from an empty one.
  EXPECT_EQ(nowy.montaz, std::nullopt);
  EXPECT_EQ(nowy.info.nazwa, "Rozmowa");
  EXPECT_EQ(nowy.folder, (katalog_projektow() / id).string());
  const AnalysisResult analiza = probna_analiza();
  EXPECT_EQ(nowy.analiza.prob, WspolnaLista<float>(analiza.prob));
  EXPECT_EQ(nowy.analiza.words, WspolnaLista<Slowo>(analiza.words));
  EXPECT_EQ(nowy.analiza.probHop, 160u);
  EXPECT_EQ(nowy.analiza.zasiegiSlow.size(), analiza.words.size());
  EXPECT_THAT(nowy.analiza.noSpeech, ElementsAre(7));

  zapisz(id, pelny_montaz);
  const ProjektOtwarty zapisany = otworz(id);
  EXPECT_EQ(zapisany.montaz, pelny_montaz);
  // Saving the edit moves the project's time of change forward, which the list of projects relies
  // on.
  EXPECT_GT(zapisany.info.zmieniony, nowy.info.zmieniony);

  // This save brings no plan, and the stored one stays. All other fields are replaced by what the
  // save holds, here mostly defaults.
  zapisz(id, {.playhead = 4});
  EXPECT_EQ(otworz(id).montaz, (MontazDto{.playhead = 4, .plan = plan}));
}

// A new field compiled, kept every test green, and was lost at each save.
TEST(Projekty, EveryFieldOfAnEditComesBack) {
  const std::string id = probny_projekt();
  MontazDto montaz;
  // Every field needs a value other than its default, or one that isn't stored would still compare
  // equal.
  Wypelniacz()(montaz);
  zapisz(id, montaz);
  EXPECT_EQ(otworz(id).montaz, montaz);
}

TEST(Projekty, OfTwoWhoSaveTheSecondLearnsOfTheFirst) {
  const IdProjektu id{probny_projekt()};
  const auto stan = [&](const std::string& znany) {
    return zawolaj<funkcje::zapisany_projekt>(id, znany);
  };
  // Saves only if the stored edit is still the known one. The answer says whether it was saved and
  // holds what is stored now.
  const auto podmien = [&](MontazDto montaz, std::optional<MontazDto> znany) {
    return zawolaj<funkcje::podmien_montaz>(id, montaz, znany);
  };
  const std::optional<MontazDto> poczatek = otworz(id.tekst).montaz;
  EXPECT_EQ(podmien(pelny_montaz, poczatek), (PodmienionyMontaz{true, pelny_montaz}));
  // Refused, as the stored edit is no longer poczatek. The other's edit comes back, so that the
  // caller can carry its change over.
  EXPECT_EQ(podmien({.playhead = 7}, poczatek), (PodmienionyMontaz{false, pelny_montaz}));
  // Knowing of no edit isn't a way round the check: it is a claim that none exists, and one does.
  EXPECT_EQ(podmien({.playhead = 7}, std::nullopt), (PodmienionyMontaz{false, pelny_montaz}));
  EXPECT_EQ(stan("").montaz, pelny_montaz);
  const MontazDto dalszy{.playhead = 8, .plan = plan};  // the stored plan stays
  EXPECT_EQ(podmien({.playhead = 8}, pelny_montaz), (PodmienionyMontaz{true, dalszy}));

  // A file as new as this one could be written again without looking newer.
  const auto zmieniony = [&](std::chrono::minutes temu) {
    // Either file can change alone, so both are made older or newer together.
    for (const char* plik : {"opis.json", "montaz.json"})
      last_write_time(katalog_projektow() / id.tekst / plik,
                      std::filesystem::file_time_type::clock::now() - temu);
  };
  // While the files are this fresh the mark stays empty, so a caller can't take them for settled.
  // A minute's age is enough for a mark.
  EXPECT_TRUE(doczekaj([&] { return zmieniony(std::chrono::minutes(0)), stan("").stan.empty(); }));
  zmieniony(std::chrono::minutes(1));
  const ZapisanyProjekt zapisany = stan("");
  EXPECT_EQ(zapisany.montaz, dalszy);
  // With an unchanged mark only the mark comes back, without the description or the edit.
  EXPECT_EQ(stan(zapisany.stan), ZapisanyProjekt{.stan = zapisany.stan});
  zawolaj<funkcje::zmien_nazwe>(id, NazwaProjektu{"Nowa"});
  EXPECT_EQ(stan(zapisany.stan).info->nazwa, "Nowa");

  std::ofstream(katalog_projektow() / id.tekst / "montaz.json") << "{";  // nobody's edit
  // A damaged file counts as no edit, so it doesn't block the save even though the caller knows
  // another one.
  EXPECT_TRUE(podmien({}, dalszy).zapisany);
}

// Without a lock from the reading to the writing two assistants lost a third of their edits, each
// after "Saved."
TEST(Projekty, OfManyWhoSaveAtOnceNobodysWorkIsLost) {
  constexpr std::int64_t ile = 100;
  const IdProjektu id{probny_projekt()};
  const auto pisz = [&](std::int64_t od) {
    std::optional<MontazDto> znany;
    // The counter has no step here: zapisany adds 1 after a save and 0 after a refusal. A refused
    // number is tried again on top of the edit that came back, so nothing of the other writer is
    // dropped.
    for (std::int64_t i = od; i < od + ile;) {
      MontazDto moj = znany.value_or(MontazDto());
      moj.handMade.push_back(i);
      // Calls the function itself, so the two threads really compete for the project.
      const auto [zapisany, montaz] = api::podmien_montaz(id, moj, znany);
      znany = montaz;
      i += zapisany;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // nobody saves without a pause
    }
  };
  std::thread drugi([&] { pisz(ile); });
  pisz(0);
  drugi.join();
  // Each of the two writers adds 100 numbers; fewer than 200 would mean that one save overwrote
  // another.
  EXPECT_EQ(otworz(id.tekst).montaz->handMade.size(), 2 * ile);
}

// A program that was suspended while it saved kept every window from saving, and from closing. What
// an analysis has found isn't given up.
TEST(Projekty, WhoHangsWithTheLockStopsNobodyForGood) {
  const IdProjektu id{probny_projekt()};
  zawolaj<funkcje::zmien_nazwe>(id, NazwaProjektu{"jeden"});  // the lock's file is there
  // The test takes both locks as a hanging program would. Both are needed, so that neither the
  // change nor the write can slip through.
  const std::filesystem::path folder = folder_danych() / "Muravel";
  std::optional zawieszony = Blokada::zajmij(folder / "zmiany.blokada"),
                zapisuje = Blokada::zajmij(folder / "zapisy.blokada");
  ASSERT_TRUE(zawieszony && zapisuje);
  // Runs on another thread because it waits for the locks. The rename gives up after a while with
  // an error, but a new project holds an analysis and has to wait on.
  auto nowy = std::async(std::launch::async, [] { return probny_projekt(); });
  EXPECT_EQ(tekst_bledu([&] { zawolaj<funkcje::zmien_nazwe>(id, NazwaProjektu{"dwa"}); }),
            bledy::program_milczy.tekst);
  std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the new one has waited as long
  // From here the waiting creation can finish; asking for its result before this would block for
  // good.
  zawieszony.reset(), zapisuje.reset();
  EXPECT_NO_THROW(nowy.get());
  // The earlier failure must leave nothing locked, so the same rename works now.
  zawolaj<funkcje::zmien_nazwe>(id, NazwaProjektu{"dwa"});
  EXPECT_EQ(otworz(id.tekst).info.nazwa, "dwa");
}

// An autosave once undid a rename, and two saves could land in reverse.
TEST(Projekty, ChangesLandInTheOrderOfTheirCalls) {
  const std::string id = probny_projekt();
  Skrzynka skrzynka;
  constexpr int ile = 50;
  // None of these calls waits for its answer, so 100 changes are under way when the project is
  // asked for.
  for (int i = 1; i <= ile; ++i) {
    zacznij<funkcje::zapisz_montaz>(
        1, argumenty<funkcje::zapisz_montaz>(IdProjektu{id}, MontazDto{.playhead = double(i)}));
    zacznij<funkcje::zmien_nazwe>(
        1, argumenty<funkcje::zmien_nazwe>(IdProjektu{id}, NazwaProjektu{std::to_string(i)}));
  }
  zacznij<funkcje::otworz_projekt>(2, argumenty<funkcje::otworz_projekt>(IdProjektu{id}));
  // One letter for each save and rename, and one for the opening: 2 * 50 + 1 = 101.
  const auto listy = skrzynka.listy(2 * ile + 1);
  // The opening was asked for last and has to be answered last, or it could show a state before
  // the final changes.
  ASSERT_EQ(listy.back().port, 2);
  const auto otwarty = odczytaj<ProjektOtwarty>(listy.back().bajty);
  EXPECT_EQ(otwarty.montaz->playhead, ile);
  EXPECT_EQ(otwarty.info.nazwa, std::to_string(ile));
}

TEST(Projekty, TheSourceIsThereMissingOrRefused) {
  const KatalogProbny katalog;
  const std::string plik = katalog / "a.wav";
  std::ofstream(plik) << "a";
  const auto stan = [](const std::filesystem::path& zrodlo) {
    const ProjektOtwarty p = otworz(probny_projekt(zrodlo));
    return std::tuple(p.info.zrodloDostepne, p.zrodlo, p.powod);
  };
  using Stan = decltype(stan(""));
  EXPECT_EQ(stan(plik), Stan(true, plik, std::nullopt));
  EXPECT_EQ(stan(plik + "x"), Stan(false, std::nullopt, std::nullopt));
  // A folder is there but can't be read as a recording: it counts as available, without a path and
  // with the system's reason. A missing file has no reason at all.
  EXPECT_EQ(stan(katalog.sciezka()), Stan(true, std::nullopt, BladSystemu(EISDIR).tekst()));
}

TEST(Projekty, AMovedRecordingIsFoundAgainByItsLength) {
  const KatalogProbny katalog;
  const auto wav = [&](const char* nazwa, double trwanie) {
    // A thousand samples a second, so 11.1 s is 11'100 samples of silence. Only the length matters
    // here.
    zapisz_wav(Dzwiek{{std::vector<float>(std::size_t(trwanie * 1000))}, 1000},
               FormatProbek::calkowite16, katalog / nazwa);
    return katalog / nazwa;
  };
  const std::string id = probny_projekt("/gone/a.wav");
  const auto wskaz = [&](const std::filesystem::path& plik) {
    return zawolaj<funkcje::wskaz_zrodlo>(IdProjektu{id}, plik);
  };
  // 8.9 and 11.1 s are refused and 10.9 is taken, so around ten seconds a difference of about one
  // is let through.
  EXPECT_FALSE(wskaz(wav("dluzszy.wav", 11.1)));
  EXPECT_FALSE(wskaz(wav("krotszy.wav", 8.9)));
  EXPECT_EQ(otworz(id).zrodlo, std::nullopt);
  EXPECT_TRUE(wskaz(wav("b.wav", 10.9)));
  EXPECT_EQ(otworz(id).zrodlo, katalog / "b.wav");
  EXPECT_EQ(otworz(id).info.zrodloNazwa, "b.wav");

  // One file can't take the place of a recording put together from several clips, so this is an
  // error and not a plain false. The clips in the next test name their files and can be found.
  zmien_opis(katalog_projektow(), id, [](Projekt& projekt) { projekt.klipy.resize(2); });
  EXPECT_EQ(tekst_bledu([&] { wskaz(katalog / "b.wav"); }), "projekt z kilku klipów");
}

// They were asked for again at the next opening.
TEST(Projekty, WhatLiesBesideAMovedRecordingIsFoundForGood) {
  const KatalogProbny katalog;
  for (const char* nazwa : {"a.wav", "b.wav"})
    zapisz_wav(Dzwiek{{std::vector<float>(5000)}, 1000}, FormatProbek::calkowite16,
               katalog / nazwa);
  const auto po_wskazaniu = [&](const std::function<void(Projekt&)>& nagrania) {
    const std::string id = probny_projekt("/gone/a.wav");
    // The length must agree with the 5000 samples of the files, or the choice would be refused
    // before anything else is looked for.
    zmien_opis(katalog_projektow(), id, [&](Projekt& projekt) {
      projekt.trwanie = 5;
      nagrania(projekt);
    });
    EXPECT_TRUE(zawolaj<funkcje::wskaz_zrodlo>(IdProjektu{id}, katalog / "a.wav"));
    return Projekt(znajdz_projekt(katalog_projektow(), id));
  };
  const Projekt klipy = po_wskazaniu([](Projekt& projekt) {
    projekt.klipy = {{"a.wav", {}, "/gone/a.wav", 0, 5000},
                     {"b.wav", {}, "/gone/b.wav", 5000, 10000}};
  });
  // Only a.wav was pointed at; b.wav is found by its name in the same folder and its new path is
  // saved.
  EXPECT_EQ(klipy.klipy.back().sciezka, katalog / "b.wav");
  const Projekt synchro = po_wskazaniu([](Projekt& projekt) {
    projekt.synchro = {
        {.nazwa = "a.wav", .sciezka = "/gone/a.wav", .off = 0, .s = 1, .obraz = true},
        {.nazwa = "b.wav", .sciezka = "/gone/b.wav", .off = 0, .s = 1}};
  });
  EXPECT_EQ(synchro.synchro->back().sciezka, katalog / "b.wav");
}

// What was decoded to tell recordings apart belonged to no project yet.
TEST(Projekty, NobodyClearsUpWhileARecordingIsLocated) {
  const KatalogProbny katalog;
  const std::string nagranie = katalog / "a.wav", obok = katalog / "b.wav";
  zapisz_wav(Dzwiek{{std::vector<float>(10000)}, 1000}, FormatProbek::calkowite16, nagranie);
  ::mkfifo(obok.c_str(), 0600);  // whoever looks at it waits for the test
  // Named after a source that no project has, so clearing up would normally take this file away.
  const std::filesystem::path roboczy =
      nazwa_pliku_roboczego(katalog_roboczy(), "/gone/nobody's.wav", 0);
  zapisz_calosc(roboczy, "x");
  const std::string id = probny_projekt("/gone/a.wav");
  zmien_opis(katalog_projektow(), id, [&](Projekt& projekt) {
    projekt.synchro = {{.nazwa = "b.wav", .sciezka = "/gone/b.wav", .off = 0, .s = 1}};
  });
  const std::jthread szuka([&] {
    EXPECT_TRUE(zawolaj<funkcje::wskaz_zrodlo>(IdProjektu{id}, std::filesystem::path(nagranie)));
  });
  // Opening a pipe for writing waits until someone opens it for reading, so from here on the
  // search is under way. This stream is declared after the thread and is destroyed first: its
  // closing ends the reader's wait, and then the thread can be joined. The other way round the
  // test would hang.
  const std::ofstream czytane(obok);
  posprzataj();
  EXPECT_TRUE(std::filesystem::exists(roboczy));
  std::filesystem::remove(obok);
}

TEST(Projekty, ADamagedEditOpensAsNoneAMissingAnalysisDoesNot) {
  const std::string id = probny_projekt();
  std::ofstream(katalog_projektow() / id / "montaz.json") << "{";
  EXPECT_EQ(otworz(id).montaz, std::nullopt);
  // Proper JSON of the wrong kind. Without an analysis there is nothing to work on, so this is an
  // error, unlike the damaged edit above.
  std::ofstream(katalog_projektow() / id / "analiza.json") << "[]";
  EXPECT_THAT(tekst_bledu([&] { otworz(id); }),
              testing::MatchesRegex("biblioteka: zły JSON: [^\n]*"));  // without a list of causes
  // A missing file has a message of its own, different from that of a damaged one.
  std::filesystem::remove(katalog_projektow() / id / "analiza.json");
  EXPECT_EQ(tekst_bledu([&] { otworz(id); }), Blad(bledy::brak_analizy).tekst());
}

TEST(Projekty, ACopyGoesOnByItself) {
  const std::string id = probny_projekt();
  zapisz(id, {.playhead = 1});
  zawolaj<funkcje::zmien_nazwe>(IdProjektu{id}, NazwaProjektu{"Kopiowany"});
  const auto kopia = zawolaj<funkcje::zapisz_jako>(IdProjektu{id}, NazwaProjektu{"Kopiowany"});
  // The name is taken, so a number is added. Asking for a free name then counts the copy too, and
  // only proposes one.
  EXPECT_EQ(kopia.nazwa, "Kopiowany 2");
  EXPECT_EQ(zawolaj<funkcje::wolna_nazwa>(NazwaProjektu{"Kopiowany"}).tekst, "Kopiowany 3");

  // The editor asks about it at once, on the thread that draws the window: no file is read.
  std::filesystem::remove(katalog_projektow() / kopia.id.tekst / "analiza.json");
  // With the copy's file gone, these answers can only come from memory, where making the copy must
  // have put the analysis.
  EXPECT_TRUE(zawolaj<funkcje::pewnosc_nowego_styku>(kopia.id, ParaProbek{4000, 6000}));
  EXPECT_TRUE(zawolaj<funkcje::kotwica_najblizsza>(kopia.id, SzukanaKotwica{4, 1}));

  zapisz(kopia.id.tekst, {.playhead = 2});
  EXPECT_EQ(otworz(id).montaz->playhead, 1);
  // The list starts with the project changed last, and the copy was just saved.
  EXPECT_THAT(zawolaj<funkcje::projekty>().front(), Field(&ProjektInfo::id, kopia.id));
}

TEST(Projekty, ADeletedProjectTakesItsWorkFilesAlong) {
  const std::string id = probny_projekt();
  // The project has been in use when it is deleted; the question about speech below must fail all
  // the same.
  otworz(id);
  // The second name begins with the same id but goes on without a dash, so matching by the bare id
  // would delete another's file.
  const std::filesystem::path jego = katalog_roboczy() / (id + "-odsluch-1.wav"),
                              obcy = katalog_roboczy() / (id + "x.wav");
  std::ofstream(jego) << "a";
  std::ofstream(obcy) << "a";
  zawolaj<funkcje::usun_projekt>(IdProjektu{id});
  EXPECT_FALSE(std::filesystem::exists(katalog_projektow() / id));
  EXPECT_FALSE(std::filesystem::exists(jego));
  EXPECT_TRUE(std::filesystem::exists(obcy));
  const std::string nie_ma = "nie ma projektu " + id;
  EXPECT_EQ(tekst_bledu([&] { zawolaj<funkcje::usun_projekt>(IdProjektu{id}); }), nie_ma);
  EXPECT_EQ(tekst_bledu([&] { zapisz(id, {}); }), nie_ma);
  EXPECT_EQ(tekst_bledu([&] { zawolaj<funkcje::biegi_mowy>(IdProjektu{id}, SzukaneBiegi{}); }),
            nie_ma);
}

// They hold its whole transcript, and stayed for ever.
TEST(Projekty, ADeletedProjectTakesItsCorrectionsAlong) {
  const KatalogProbny katalog;
  const std::filesystem::path magazyn = folder_danych() / "Muravel" / "corrections",
                              nagranie = katalog / "a.wav", obce = katalog / "b" / "a.wav";
  // Returns whether the corrections went with the project. They are stored under the recording's
  // bare name, so the path inside has to tell whose they are. Both recordings are written anew at
  // each call, since the answer depends on which of them exist.
  const auto usun_z = [&](const std::filesystem::path& czyje) {
    zapisz_calosc(nagranie, "");
    zapisz_calosc(obce, "");
    const std::string id = probny_projekt(nagranie);
    zapisz_calosc(magazyn / "a.corr.json", "{\"path\": \"" + czyje.string() + "\"}");
    zawolaj<funkcje::usun_projekt>(IdProjektu{id});
    return !std::filesystem::exists(magazyn / "a.corr.json");
  };
  std::filesystem::create_directories(magazyn);
  std::filesystem::create_directories(obce.parent_path());
  EXPECT_TRUE(usun_z(nagranie));
  // Nothing lies at the path in the corrections, so they are taken to be of this recording before
  // it was moved.
  EXPECT_TRUE(usun_z(katalog / "before it was moved" / "a.wav"));
  EXPECT_FALSE(usun_z(obce));  // another recording of that name
}

TEST(Projekty, ADeletedProjectTakesItsWaitingPackageAlong) {
  const std::string id = probny_projekt();
  const std::string klucz = zawolaj<funkcje::klucz_projektu>(IdProjektu{id});
  // A package belongs to a project by the first eight characters of its key. The key is asked for
  // beforehand, as a deleted project can't be asked.
  const std::filesystem::path paczka = folder_kolejki() / ("p" + klucz.substr(0, 8)),
                              obca = folder_kolejki() / "p00000000";
  for (const auto& czyja : {paczka, obca}) std::filesystem::create_directories(czyja);
  zawolaj<funkcje::usun_projekt>(IdProjektu{id});
  EXPECT_FALSE(std::filesystem::exists(paczka));
  EXPECT_TRUE(std::filesystem::exists(obca));
  // The queue's folder outlives the test, so the foreign package is removed by hand.
  std::filesystem::remove(obca);
}

// The desktop's trash gives a project back with everything in it.
TEST(Projekty, ADeletedProjectComesBackFromTheTrash) {
  const std::string id = probny_projekt();  // with its folder, where this is the first test
  // A folder among the projects serves as the data folder, so that the trash lies on the same file
  // system; rename can't move anything across two.
  const KatalogProbny dane(katalog_projektow());
  ::setenv("XDG_DATA_HOME", dane.sciezka().c_str(), 1);
  zapisz(id, {.playhead = 1});
  zawolaj<funkcje::usun_projekt>(IdProjektu{id});
  ::unsetenv("XDG_DATA_HOME");
  EXPECT_THROW(otworz(id), std::exception);
  // The trash keeps deleted things under files, by their names. Moving the folder back by hand is
  // all that a restore does.
  std::filesystem::rename(dane / "Trash/files" / id, katalog_projektow() / id);
  EXPECT_EQ(otworz(id).montaz->playhead, 1);
}

TEST(Projekty, AWarningIsShownOnce) {
  const std::string id = probny_projekt();
  EXPECT_TRUE(otworz(id).analiza.ostrzezenieSkrotu);
  zawolaj<funkcje::zgas_ostrzezenie_skrotu>(IdProjektu{id});
  // Opened anew, so the dismissal has to be stored with the project and not just hidden in the
  // window.
  EXPECT_FALSE(otworz(id).analiza.ostrzezenieSkrotu);
}

}  // namespace
}  // namespace muravel
