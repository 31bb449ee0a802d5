/*
 * Checks how settings live in a JSON file that several windows and processes share. Each test
 * opens its own Ustawienia on a file in a throwaway folder and compares what the object answers
 * with what the disk holds. Two rules run through the tests: a value that was set holds at once,
 * even if it can't be written yet, and writing adds the object's own changes to what others have
 * written. Tests hold or block the lock file, named like the settings with ".blokada" at the end,
 * to keep a write from succeeding.
 */
#include "interface/stan/ustawienia.h"

#include <gtest/gtest.h>

#include <QTest>
#include <QThread>

#include "interface/poczekaj.h"
#include "katalog_probny.h"
#include "platforma/blokada.h"

namespace muravel::interfejs {
namespace {

struct UstawieniaTest : testing::Test {
  // Reads the disk itself, past anything an Ustawienia has in memory.
  Json wPliku() const { return Json::parse(caly_plik(plik)); }

  // Has to stand before plik, which is built from it.
  KatalogProbny katalog;
  const std::filesystem::path plik = katalog / "Muravel" / "ustawienia.json";
};

TEST_F(UstawieniaTest, ReadsEachKindAndNothingElse) {
  zapisz(plik, R"({"t": "11", "c": 11, "u": 11.0, "b": true, "m": {"a": 1}, "l": [1]})");
  Ustawienia u(plik);
  EXPECT_EQ(u.tekst("t"), "11");
  // A value of another kind counts as missing; the number is not turned into text.
  EXPECT_EQ(u.tekst("c"), std::nullopt);
  EXPECT_EQ(u.liczba("c"), 11);
  // 11.0 is no whole number here, although a whole number does pass as a fraction below.
  EXPECT_EQ(u.liczba("u"), 0);
  EXPECT_EQ(u.liczba("t"), 0);
  EXPECT_EQ(u.ulamek("c"), 11.0);
  EXPECT_EQ(u.ulamek("t"), std::nullopt);
  EXPECT_TRUE(u.czyBool("b", false));
  // The key exists but holds a number, so the given default comes back.
  EXPECT_TRUE(u.czyBool("c", true));
  EXPECT_EQ(u.mapa("m"), Json({{"a", 1}}));
  EXPECT_EQ(u.mapa("l"), Json::object());
  EXPECT_EQ(u.lista("l"), Json::array({1}));
}

// A key that is renamed forgets what people have chosen.
TEST_F(UstawieniaTest, KnowsWhatEarlierVersionsWrote) {
  // The keys are spelled out and not taken from zapamietane; otherwise a renamed key would change
  // on both sides and the test would still pass.
  zapisz(plik, R"({
    "jezyk": "pl", "edytor.powrotBezPytania": true, "timeline.przenoszenieLock": false,
    "muravel.keymap.v1": {"graj": {"k": 106}}, "ort": "cpu", "aktualizacje.automatyczne": false,
    "upload.consent": true, "upload.zapytano": true, "miejsca.projekty": "/p",
    "miejsca.robocze": "/r", "miejsca.przenosiny": "/n",
    "robocze.porzadek": 4, "wskazowki.pokazane": true, "zmiany.widzianyBuild": 5,
    "ort.dobor": {"co": "m"}, "muravel.install.id": "i", "muravel.sent.v1": ["s"]})");
  Ustawienia u(plik);
  using namespace zapamietane;
  EXPECT_EQ(u.wez(jezyk), "pl");
  EXPECT_TRUE(u.wez(powrotBezPytania));
  EXPECT_FALSE(u.wez(przenoszenieZablokowane));
  EXPECT_TRUE(u.wez(klawisze).contains("graj"));
  EXPECT_EQ(u.wez(wykonanie), "cpu");
  EXPECT_FALSE(u.wez(aktualizacjeAutomatyczne));
  EXPECT_TRUE(u.wez(zgoda));
  EXPECT_TRUE(u.wez(zapytanoOZgode));
  EXPECT_EQ(u.wez(projekty), "/p");
  EXPECT_EQ(u.wez(robocze), "/r");
  EXPECT_EQ(u.wez(przenosiny), "/n");
  EXPECT_EQ(u.wez(porzadek), 4);
  EXPECT_TRUE(u.wez(sciagawkaPokazana));
  EXPECT_EQ(u.wez(widzianyBuild), 5);
  EXPECT_TRUE(u.wez(dobor).contains("co"));
  EXPECT_EQ(u.wez(instalacja), "i");
  EXPECT_EQ(u.wez(wyslane).size(), 1);
}

TEST_F(UstawieniaTest, KeepsWhatOthersWrote) {
  Ustawienia okno(plik), serwer(plik);
  // Makes sure that this object has looked before the other one writes, so that its own write
  // later starts from an outdated view.
  EXPECT_EQ(okno.tekst("jezyk"), std::nullopt);
  serwer.ustaw("jezyk", "pl");
  okno.ustaw("ort", "cpu");
  EXPECT_EQ(wPliku(), Json({{"jezyk", "pl"}, {"ort", "cpu"}}));
  // Writing has also brought in what the other had written.
  EXPECT_EQ(okno.tekst("jezyk"), "pl");
}

// The window and a server that an assistant started once wrote through the same temporary file, and
// each read before the other had written.
TEST_F(UstawieniaTest, LosesNothingWhenManyWriteAtOnce) {
  constexpr int ilu = 4, razy = 25;
  std::vector<std::unique_ptr<QThread>> watki;
  for (int kto = 0; kto < ilu; ++kto) {
    // Each thread has its own object and its own keys: the first writes 0 to 24, the last 75 to
    // 99. No two share a key, so an overwritten change shows as one missing from the 100. The
    // number kto is copied, because the loop changes it while the thread runs.
    watki.emplace_back(QThread::create([&, kto] {
      Ustawienia u(plik);
      for (int i = 0; i < razy; ++i) u.ustaw(std::to_string(kto * razy + i), i);
    }));
    watki.back()->start();
  }
  // A QThread must not be destroyed while it runs, so all are waited for before the vector goes.
  for (const auto& watek : watki) watek->wait();
  EXPECT_EQ(wPliku().size(), ilu * razy);
}

// Each change stopped every window for five seconds.
TEST_F(UstawieniaTest, AHungHolderOfTheLockStopsNobodyAndLosesNothing) {
  Ustawienia u(plik);
  u.ustaw("jezyk", "pl");
  {
    // Plays the hung process: the lock stays taken until the end of this block.
    const auto zawieszona = Blokada::zajmij(std::filesystem::path(plik) += ".blokada");
    const auto przed = std::chrono::steady_clock::now();
    for (int i = 0; i < 20; ++i) u.ustaw("ort", std::to_string(i));
    // The limit is for all twenty changes together, so no single one may wait long for the lock.
    EXPECT_LT(std::chrono::steady_clock::now() - przed, std::chrono::seconds(2));
    EXPECT_EQ(u.tekst("ort"), "19");
    zapisz(plik, R"({"jezyk": "en"})");  // it goes on with what it had read
  }
  // The first write after the lock is free. Only changes still waiting go on top of the file: "19"
  // gets in, while the "pl" that was written long ago doesn't push out the newer "en".
  u.ustaw("muravel.install.id", "a");
  EXPECT_EQ(wPliku(), Json({{"jezyk", "en"}, {"ort", "19"}, {"muravel.install.id", "a"}}));
}

// Whose program crashed before he changed something else had agreed again.
TEST_F(UstawieniaTest, WhatCouldntBeWrittenGoesThereOnceItCan) {
  Ustawienia u(plik);
  u.ustaw("upload.consent", true);
  {
    const auto zawieszona = Blokada::zajmij(std::filesystem::path(plik) += ".blokada");
    u.ustaw("upload.consent", false);
    EXPECT_EQ(wPliku(), Json({{"upload.consent", true}}));
  }
  // No other setting is changed here, so the waiting value has to be written without a further
  // call.
  EXPECT_TRUE(doczekaj([&] { return wPliku() == Json({{"upload.consent", false}}); }));
}

TEST_F(UstawieniaTest, KeepsACopyOfADamagedFile) {
  const auto kopia = std::filesystem::path(plik) += ".zepsute";
  zapisz(plik, "[1]");
  // Valid JSON that is no object reads as empty, and no copy is made of it.
  EXPECT_EQ(Ustawienia(plik).tekst("a"), std::nullopt);
  EXPECT_FALSE(istnieje(kopia));

  // Cut off in the middle, so it can't be parsed. The copy must hold these very bytes, even after
  // a new file has been written.
  zapisz(plik, R"({"jezyk": )");
  Ustawienia u(plik);
  EXPECT_EQ(u.tekst("jezyk"), std::nullopt);
  u.ustaw("ort", "cpu");
  EXPECT_EQ(caly_plik(kopia), R"({"jezyk": )");
  EXPECT_EQ(wPliku()["ort"], "cpu");
}

// The welcome came again, and then "nothing here yet".
TEST_F(UstawieniaTest, DamagedOnesKnowWhereTheProjectsAre) {
  zapisz(plik, "{");
  const std::filesystem::path dawne = katalog / "dawne", pelne = katalog / "pelne";
  for (const auto& miejsce : {dawne, pelne})
    std::filesystem::create_directories(miejsce / "Muravel-projekty");
  zapisz(pelne / "Muravel-projekty/p/opis.json", "{}");
  // Three candidates: a projects folder that is empty, one with a project in it, and one that
  // isn't there. The second wins, and the setting holds its parent, without "Muravel-projekty".
  zapisz(plik.parent_path() / "foldery-projektow.txt", (dawne / "Muravel-projekty\n").native() +
                                                           (pelne / "Muravel-projekty\n").native() +
                                                           "/projects/of/a/test\n");
  Ustawienia u(plik);
  EXPECT_EQ(u.wez(zapamietane::projekty), pelne);
  // The question counts as asked, so it doesn't come again, but the lost answer counts as no.
  EXPECT_TRUE(u.wez(zapamietane::zapytanoOZgode));
  EXPECT_FALSE(u.wez(zapamietane::zgoda));
}

// What waited was sent at the next start.
TEST_F(UstawieniaTest, AConsentThatWasTakenBackOnAFullDiskIsNone) {
  {
    Ustawienia u(plik);
    u.ustaw("jezyk", "pl");
    u.ustaw("upload.consent", true);
    // A folder in its place can't be opened as a lock file, so the change below finds no lock to
    // take.
    std::filesystem::remove(std::filesystem::path(plik) += ".blokada");
    std::filesystem::create_directory(std::filesystem::path(plik) += ".blokada");  // no new files
    u.ustaw("upload.consent", false);
  }
  // A new object knows only what the disk tells it, so the withdrawal must have left its mark
  // there, and without costing the language.
  Ustawienia nastepne(plik);
  EXPECT_FALSE(nastepne.wez(zapamietane::zgoda));
  EXPECT_EQ(nastepne.wez(zapamietane::jezyk), "pl");
}

// A consent that was taken back on a full disk came back with the next setting that was written.
TEST_F(UstawieniaTest, AValueThatCantBeWrittenHoldsAndGoesWithTheNext) {
  // With a file of this name the settings have no folder, so the write must fail.
  zapisz(katalog / "Muravel", "a file where the folder should be");
  Ustawienia u(plik);
  u.ustaw("upload.consent", false);
  // The default is true on purpose: a forgotten value would show.
  EXPECT_FALSE(u.czyBool("upload.consent", true));

  std::filesystem::remove(katalog / "Muravel");
  zapisz(plik, R"({"upload.consent": true})");
  // Reading again finds true in the file, but a change that still waits goes before what was read.
  u.wczytajPonownie();
  EXPECT_FALSE(u.czyBool("upload.consent", true));
  // One write carries both, the new value and the one that waited.
  u.ustaw("ort", "cpu");
  EXPECT_EQ(wPliku(), Json({{"upload.consent", false}, {"ort", "cpu"}}));
}

}  // namespace
}  // namespace muravel::interfejs
