/*
 * Works the settings window, and the window with the list of changes, as a user would: by the
 * names of controls and by keys. The core's answers come from lambdas and the network's from a
 * local TLS server with replies set per path. What a click changed is then read back from the
 * settings file. Long jobs are held by an atomic flag, so a test can close and reopen the window
 * in the middle; the state must therefore carry the job, not the panel.
 */
#include "interface/ekrany/ustawienia.h"

#include <gmock/gmock.h>

#include <QDir>

#include "interface/ekrany/panele_ustawien.h"
#include "interface/ekrany/zmiany_wersji.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/tafla.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/zamykanie.h"
#include "katalog_probny.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

using namespace std::string_literals;
using Folder = std::optional<std::string>;

// The settings over a core with five projects and 2 GB of work files, on a computer without
// graphics cards.
struct OknoUstawienTest : testing::Test {
  // The settings object is shared by the whole process, so values left by one test would reach the
  // next. The key "miejsca.przenosiny" is not in this list: a test that leaves it set has to clear
  // it itself.
  OknoUstawienTest() {
    uruchomRdzenProbny();
    for (const char* klucz : {"jezyk", "edytor.powrotBezPytania", "ort", "ort.dobor",
                              "miejsca.projekty", "miejsca.robocze", "zmiany.widzianyBuild"})
      Ustawienia::wspolne().ustaw(klucz, nullptr);
    otworz("en");
  }
  // The language is global too, and one test ends in Polish.
  ~OknoUstawienTest() override { ustawJezyk("en"); }

  // The language is set before the panel is made, so that it is built in it. The old panel goes
  // first; on the first call that is a null pointer, which delete accepts.
  void otworz(const char* jezyk, QSize rozmiar = {1280, 720}) {
    ustawJezyk(jezyk);
    delete panel;
    okno.resize(rozmiar);
    panel = oknoUstawien(
        stan, [] {}, okno);
    panel->show();
    QApplication::processEvents();
  }
  // Leaves panel null, so a later otworz has nothing to delete a second time.
  void zamknij() { delete std::exchange(panel, nullptr); }
  void czekajNa(const QString& napis) {
    EXPECT_TRUE(doczekaj([&] { return okno.widac(napis); })) << napis.toStdString();
  }
  // Reads the file on disk rather than asking Ustawienia, so a change that stayed in memory only
  // would fail the test.
  static Json ustawienie(const char* klucz) {
    return Json::parse(caly_plik(folder_danych() / "Muravel/ustawienia.json")).at(klucz);
  }

  // No folder means the default place. The free space is chosen for rounding: 9.96 GB has to
  // appear as "10.0 GB", while the 12.35 GB of the other place loses its decimals and reads "12
  // GB".
  Podstawa<funkcje::miejsce_projektow> projekty{[](Folder folder) {
    return Miejsce{.sciezka = folder.value_or("/default"), .wolne = 9'960'000'000, .projektow = 5};
  }};
  Podstawa<funkcje::miejsce_roboczych> robocze{[](Folder folder) {
    return Miejsce{
        .sciezka = folder.value_or("/work"), .wolne = 12'345'678'901, .zajete = 2'000'000'000};
  }};
  Podstawa<funkcje::projekty> lista{[] { return std::vector<ProjektInfo>(); }};
  Podstawa<funkcje::opis_kart> karty{[] { return std::vector<std::string>(); }};

  StanAplikacji stan;
  OknoProbne okno;
  QWidget* panel = nullptr;
};

TEST_F(OknoUstawienTest, ChangesHoldAtOnceAndTheKeyboardStaysWhereItWas) {
  okno.kliknij("Ask before going back to the main menu");
  EXPECT_EQ(ustawienie("edytor.powrotBezPytania"), true);
  QWidget* const pole = okno.znajdz("Ask before going back to the main menu");
  // Space flips the value back, and the focus must still be on the very same widget: a panel that
  // rebuilt itself after a change would lose it.
  pole->setFocus(Qt::TabFocusReason);
  okno.nacisnij(Qt::Key_Space);
  EXPECT_EQ(ustawienie("edytor.powrotBezPytania"), false);
  EXPECT_EQ(QApplication::focusWidget(), pole);

  // The constructor cleared the "jezyk" key, so the control says System Default although the test
  // runs in English. Return opens the choice, Down moves one entry on, to Polish, and Return takes
  // it.
  okno.znajdz("Language: System Default")->setFocus(Qt::TabFocusReason);
  okno.nacisnij(Qt::Key_Return);
  okno.nacisnij(Qt::Key_Down);
  okno.nacisnij(Qt::Key_Return);
  EXPECT_EQ(ustawienie("jezyk"), "pl");
  EXPECT_TRUE(okno.widac("Menus switch language after a restart."));
}

TEST_F(OknoUstawienTest, ACheckForUpdatesTellsHowItWent) {
  SerwerTls serwer;
  // A feed with no entries means there is nothing newer. The empty reply set further down counts
  // as a server that can't be reached, and neither case may offer to install.
  serwer.odpowiedzi["/appcast-windows.xml"] = odpowiedzHttp("<rss></rss>");
  okno.kliknij("Check for Updates");
  czekajNa("You have the latest version");
  serwer.odpowiedzi["/appcast-windows.xml"] = "";
  okno.kliknij("Check for Updates");
  czekajNa("Could not reach the update server");
  EXPECT_FALSE(okno.widac("Install"));
}

TEST_F(OknoUstawienTest, NothingIsCutOff) {
  for (const char* jezyk : {"en", "pl"})
    for (const QSize rozmiar : {QSize(1280, 720), QSize(960, 600)}) {
      otworz(jezyk, rozmiar);
      for (const char* zakladka :
           {"General", "Storage", "Improvement Program", "MCP", "Acknowledgements"}) {
        // The names in the list are English keys, so they go through T to match the tab as it is
        // written in the current language.
        okno.kliknij(T(zakladka));
        QTest::qWait(0);
        int widocznych = 0;
        for (const auto* const kontrolka : panel->findChildren<QWidget*>()) {
          if (!dynamic_cast<const Kontrolka*>(kontrolka) || !kontrolka->isVisible()) continue;
          // A control whose height depends on its width can wrap its text, so its minimum width is
          // enough. The others need the full width of their hint.
          const int potrzeba = kontrolka->hasHeightForWidth() ? kontrolka->minimumSizeHint().width()
                                                              : kontrolka->sizeHint().width();
          EXPECT_GE(kontrolka->width(), potrzeba)
              << jezyk << kontrolka->accessibleName().toStdString();
          ++widocznych;
        }
        // Guards the loop itself: if no control were found on a tab, the checks above would pass
        // without having looked at anything.
        EXPECT_GT(widocznych, 10) << zakladka;
        // Contents wider than the viewport would run out of sight at the side.
        for (const auto* const lista : panel->findChildren<QScrollArea*>())
          EXPECT_LE(lista->widget()->width(), lista->viewport()->width()) << jezyk << zakladka;
      }
    }
}

TEST_F(OknoUstawienTest, ThePanelFollowsTheWindow) {
  // The cast is unchecked and relies on oknoUstawien returning a Tafla. The panel keeps 80 pixels
  // less than the window: 640 of 720, then 520 of 600, which is awaited because it need not be
  // there at once.
  const auto wysokosc = [&] { return static_cast<Tafla*>(panel)->panel().height(); };
  EXPECT_EQ(wysokosc(), 720 - 80);
  okno.resize(960, 600);
  EXPECT_TRUE(doczekaj([&] { return wysokosc() == 600 - 80; })) << wysokosc();
}

TEST_F(OknoUstawienTest, ProjectsThatMoveAreFoundThoughTheWindowCloses) {
  Ustawienia::wspolne().ustaw("miejsca.projekty", "/old");
  // Holds the move on its own thread until the test lets it go, so everything up to that point is
  // seen in mid-move.
  std::atomic<bool> wolno = false;
  const Podstawa<funkcje::przenies_projekty> przenosiny([&](PrzeprowadzkaProjektow p) {
    EXPECT_EQ(p.stare, "/old");
    // Restoring the default passes no folder at all, not the path of the default place.
    EXPECT_EQ(p.nowe, std::nullopt);
    while (!wolno) std::this_thread::yield();
    return PrzeniesioneProjekty{.przeniesione = 3, .pominiete = 2};
  });
  okno.kliknij("Storage");
  czekajNa("5 projects, 10.0 GB free on this drive");
  EXPECT_TRUE(okno.widac("they take 2.0 GB, 12 GB free on this drive"));
  okno.kliknij("Projects: Restore Default");
  // Choosing another place already locks the working files, before "Move" is pressed.
  EXPECT_FALSE(okno.znajdz("Working files: Clear")->isEnabled());
  okno.kliknij("Move");
  EXPECT_TRUE(okno.widac("Working"));
  zamknij();
  // The old place stays written down until the move has succeeded, so it is still there with the
  // window gone and the move running.
  EXPECT_EQ(ustawienie("miejsca.projekty"), "/old");
  EXPECT_TRUE(stan.wFazie<FazaPraca>());  // nobody opens one that is being moved
  otworz("en");
  okno.kliknij("Storage");
  czekajNa("5 projects, 10.0 GB free on this drive");
  EXPECT_TRUE(okno.widac("Working"));
  EXPECT_FALSE(okno.znajdz("Projects: Change")->isEnabled());
  zamknij();
  // Has to come before the wait on the next line, which lasts until the move is over.
  wolno = true;
  EXPECT_TRUE(poczekaj(PrzedZamknieciem::wspolne().wykonaj()));  // the program waits for them
  // The move finished with no panel open, and its result was still stored: null, which stands for
  // the default place.
  EXPECT_EQ(ustawienie("miejsca.projekty"), nullptr);
  EXPECT_TRUE(stan.wFazie<FazaPusta>());

  // The same move again, now with the window left open to tell the result. The flag is already
  // true, so nothing holds it back.
  Ustawienia::wspolne().ustaw("miejsca.projekty", "/old");
  otworz("en");
  QTest::qWait(QApplication::doubleClickInterval());  // else the next click belongs to the last one
  okno.kliknij("Storage");
  czekajNa("5 projects, 10.0 GB free on this drive");
  okno.kliknij("Projects: Restore Default");
  okno.kliknij("Move");
  czekajNa("Moved 3 projects, 2 were already there");
  EXPECT_FALSE(okno.znajdz("Projects: Restore Default")->isEnabled());
}

TEST_F(OknoUstawienTest, AFailedMoveChangesNothing) {
  Ustawienia::wspolne().ustaw("miejsca.projekty", "/old");
  // The return type is spelled out because the body only throws; otherwise it would be deduced as
  // void.
  const Podstawa<funkcje::przenies_projekty> przenosiny(
      [](auto) -> PrzeniesioneProjekty { throw Blad("the disk is full"); });
  okno.kliknij("Storage");
  czekajNa("5 projects, 10.0 GB free on this drive");
  okno.kliknij("Projects: Restore Default");
  okno.kliknij("Move");
  czekajNa("Failed: the disk is full");
  EXPECT_EQ(ustawienie("miejsca.projekty"), "/old");
  // The button is awaited separately, as it may come back a moment after the message.
  EXPECT_TRUE(doczekaj([&] { return okno.znajdz("Projects: Restore Default")->isEnabled(); }));
}

// The program ended in the middle of a move, and half of the projects were in neither list.
TEST_F(OknoUstawienTest, AMoveThatWasBrokenOffGoesOnOnceItsDriveIsThere) {
  const KatalogProbny dysk;
  // Named but not created, which makes it a place whose drive is away. "miejsca.przenosiny" holds
  // the target of an unfinished move, while "miejsca.projekty" keeps the old place until the end.
  const std::string nowe = dysk / "new";
  Ustawienia::wspolne().ustaw("miejsca.projekty", "/old");
  Ustawienia::wspolne().ustaw("miejsca.przenosiny", nowe);
  const Podstawa<funkcje::przenies_projekty> przenosiny([&](PrzeprowadzkaProjektow p) {
    // Fails if the projects are touched while the target is missing, so it also checks the first
    // of the two attempts.
    EXPECT_TRUE(std::filesystem::exists(nowe));
    EXPECT_EQ(p.stare, "/old");
    EXPECT_EQ(p.nowe, nowe);
    return PrzeniesioneProjekty{.przeniesione = 2};
  });
  const auto dokoncz = [&] {
    dokonczPrzenosiny(stan);
    EXPECT_TRUE(stan.przenosi());
    EXPECT_TRUE(doczekaj([&] { return !stan.przenosi(); }));
  };
  // With the target missing the attempt ends quietly, and both keys stay as they were for the next
  // one. Once the folder exists, the second attempt stores the new place and clears the note.
  dokoncz();
  EXPECT_EQ(ustawienie("miejsca.projekty"), "/old");
  EXPECT_EQ(ustawienie("miejsca.przenosiny"), nowe);
  std::filesystem::create_directory(nowe);
  dokoncz();
  EXPECT_EQ(ustawienie("miejsca.projekty"), nowe);
  EXPECT_EQ(ustawienie("miejsca.przenosiny"), nullptr);
  // With the note gone there is nothing to finish, so no move starts.
  dokonczPrzenosiny(stan);
  EXPECT_FALSE(stan.przenosi());
}

// The place that some projects had reached was forgotten.
TEST_F(OknoUstawienTest, AMoveThatLeftProjectsInTwoPlacesIsRemembered) {
  Ustawienia::wspolne().ustaw("miejsca.projekty", "/old");
  const Podstawa<funkcje::przenies_projekty> przenosiny([](auto) -> PrzeniesioneProjekty {
    throw Blad(bledy::projekty_podzielone, {"/new"}, Blad("away"));
  });
  // Both places must survive this error: the old one as the current setting, and "/new" as the
  // note from which the move can go on. The state still returns to FazaPusta.
  EXPECT_THROW(poczekaj(przeniesProjekty(stan, "/new")), Blad);
  EXPECT_EQ(ustawienie("miejsca.projekty"), "/old");
  EXPECT_EQ(ustawienie("miejsca.przenosiny"), "/new");
  EXPECT_TRUE(stan.wFazie<FazaPusta>());
  Ustawienia::wspolne().ustaw("miejsca.przenosiny", nullptr);
}

// All projects were gone from the list: the new place couldn't be written down.
TEST_F(OknoUstawienTest, NothingMovesBeforeItIsNoted) {
  bool ruszyly = false;
  const Podstawa<funkcje::przenies_projekty> przenosiny([&](auto) {
    ruszyly = true;
    return PrzeniesioneProjekty();
  });
  const std::filesystem::path plik = folder_danych() / "Muravel/ustawienia.json";
  // Read before the file is removed, because it is put back at the end for the tests that follow.
  const std::string dotad = caly_plik(plik);
  std::filesystem::remove(plik);
  // A folder with something in it takes the name of the settings file, so saving the note fails.
  // The move must then throw before its core function is called, which ruszyly would reveal.
  std::filesystem::create_directories(plik / "x");  // nothing can be written there
  EXPECT_THROW(poczekaj(przeniesProjekty(stan, "/new")), Blad);
  EXPECT_FALSE(ruszyly);
  std::filesystem::remove_all(plik);
  zapisz(plik, dotad);
  Ustawienia::wspolne().ustaw("miejsca.przenosiny", nullptr);
}

TEST_F(OknoUstawienTest, AnOpenProjectHoldsThePlaces) {
  const Podstawa<funkcje::otworz_projekt> otwieranie([](auto) { return ProjektOtwarty(); });
  okno.kliknij("Storage");
  // The project is opened after the tab is on show, so the panel has to lock its buttons while
  // open, not just when it is built.
  stan.otworz({"p"});
  czekajNa("Close the project to change these locations");
  EXPECT_FALSE(okno.znajdz("Working files: Change")->isEnabled());
}

TEST_F(OknoUstawienTest, AMeasurementGoesOnWithoutItsWindow) {
  std::atomic<bool> wolno = false;
  EXPECT_FALSE(okno.widac("Processing"));  // without a card there is no choice
  // From here the core reports one card. The result of the measurement repeats the "f" and "m"
  // that odcisk and co return, so keep the pairs equal when changing them.
  const Podstawa<funkcje::opis_kart> karty([] { return std::vector{"Card"s}; });
  const Podstawa<funkcje::odcisk_kart> odcisk([] { return std::string("f"); });
  const Podstawa<funkcje::co_mierzy> co([] { return std::string("m"); });
  const Podstawa<funkcje::ustaw_ort> ort([](std::string) { return std::string("dml"); });
  const Podstawa<funkcje::dobierz_wykonanie> pomiar([&] {
    while (!wolno) std::this_thread::yield();
    // One result of each kind: 9.54 s is shown as "9.5 s", the chosen "dml:0" appears under its
    // name "Card", and the one with an error reads "failed".
    return DoborWykonania{.wybor = "dml:0",
                          .wyniki = {{.urzadzenie = "cpu", .nazwa = "x", .sekundy = 9.54},
                                     {.urzadzenie = "dml:0", .nazwa = "Card", .sekundy = 1},
                                     {.urzadzenie = "dml:1", .nazwa = "Old card", .blad = "lost"}},
                          .odcisk = "f",
                          .co = "m"};
  });
  // The panel made by the constructor saw no cards, so a new one is needed to offer the choice.
  otworz("en");
  okno.kliknij("Processor");
  EXPECT_EQ(ustawienie("ort"), "cpu");
  okno.kliknij("Automatic");
  okno.kliknij("Measure Now");
  EXPECT_TRUE(okno.widac("Measuring"));
  // Deletes the panel that started the measurement. The new one must know that it is still running
  // and keep the button disabled.
  otworz("en");
  EXPECT_FALSE(okno.znajdz("Measure Now")->isEnabled());
  wolno = true;
  czekajNa("Measure Again");
  EXPECT_FALSE(okno.widac("Measuring"));
  for (const char* napis : {"9.5 s per minute of audio", "Card", "Old card", "failed"})
    czekajNa(napis);
  EXPECT_TRUE(
      okno.widac("Muravel measures once which is faster here, the processor or a graphics "
                 "card with at least 4 GB of memory, and uses it. Now: Card. Applies from "
                 "the next analysis."));
}

TEST_F(OknoUstawienTest, DeletionAsksFirstAndTellsWhatHappened) {
  SerwerTls serwer;
  const Podstawa<funkcje::sekret_urzadzenia> sekret([](bool) { return std::optional("S"s); });
  okno.kliknij("Improvement Program");
  czekajNa("Delete My Data");
  // The reply is set before the clicks, since the second click is the one that sends the request.
  const auto usun = [&](const QByteArray& odpowiedz) {
    serwer.odpowiedzi["/v1/usun-dane"] = odpowiedz;
    okno.kliknij("Delete My Data");
    okno.kliknij("Delete Permanently");
  };
  // Cancelling must send nothing. This comes first, while the server's record of requests is still
  // empty.
  okno.kliknij("Delete My Data");
  okno.kliknij("Cancel");
  EXPECT_TRUE(serwer.zapytania.empty());
  usun(odpowiedzHttp(R"({"mielismy_dane": true, "paczek": 3})"));
  czekajNa("Deleted. Packages removed: 3.");
  usun(odpowiedzHttp("{}"));
  czekajNa("We did not have any of your data.");
  usun(odpowiedzHttp("", "500 No"));
  czekajNa("Failed: The server returned an error (500). Try again later.");

  okno.kliknij("Help improve Muravel");
  EXPECT_EQ(ustawienie("upload.consent"), true);
  okno.kliknij("Help improve Muravel");
  EXPECT_EQ(ustawienie("upload.consent"), false);
}

TEST_F(OknoUstawienTest, AssistantsAreConnectedUnlessTheirFileCantBeRead) {
  const std::filesystem::path dom = QDir::homePath().toStdString();
  okno.kliknij("MCP");
  czekajNa("No supported assistants found on this computer.");
  // Valid JSON, but a list where an object is needed, so it counts as unreadable and no "Connect"
  // is offered for it. The empty config.toml is acceptable. The tab is clicked again to make it
  // look for the files anew.
  zapisz(dom / ".claude.json", "[]");
  zapisz(dom / ".codex/config.toml", "");
  okno.kliknij("MCP");
  czekajNa("Muravel cannot read .claude.json safely, so it did not change it.");
  EXPECT_FALSE(okno.widac("Claude Code: Connect"));
  okno.kliknij("Codex: Connect");
  EXPECT_TRUE(okno.widac("Connected. Restart Codex to load Muravel."));
  okno.kliknij("Codex: Disconnect");
  EXPECT_TRUE(okno.widac("Disconnected"));
  // Removed because this test begins by expecting that no assistants are found.
  std::filesystem::remove(dom / ".claude.json");
  std::filesystem::remove_all(dom / ".codex");
}

TEST_F(OknoUstawienTest, TheNewsCountAsSeenThoughTheyCantBeRead) {
  // The fixture opened the settings; panel now serves for the window of changes, so the old one
  // has to go first.
  zamknij();
  SerwerTls serwer;
  EXPECT_TRUE(jestCosNowego());
  panel = oknoZmian(
      stan, [] {}, okno);
  panel->show();
  EXPECT_TRUE(okno.widac("Loading"));
  // Showing the window is enough to count the news as seen: the list is still loading and no reply
  // has been set for it.
  EXPECT_FALSE(jestCosNowego());
  zamknij();

  serwer.odpowiedzi["/v1/changelog"] = odpowiedzHttp(
      R"({"wydania": [{"build": 24, "wersja": "1.3", "kiedy": 0, "tresc": "faster"},
                      {"build": 23, "wersja": "1.2", "kiedy": 0, "tresc": "slower"}]})");
  panel = oknoZmian(
      stan, [] {}, okno);
  panel->show();
  czekajNa("slower");
  // Two releases are listed and exactly one of them may be marked as installed.
  EXPECT_EQ(std::ranges::count(okno.findChildren<QWidget*>(), QString("installed"),
                               &QWidget::accessibleName),
            1);
  zamknij();

  serwer.odpowiedzi["/v1/changelog"] = "";
  panel = oknoZmian(
      stan, [] {}, okno);
  panel->show();
  czekajNa("Could not load the list of changes.");
}

}  // namespace
}  // namespace muravel::interfejs
