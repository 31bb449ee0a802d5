/*
 * Drives the start screen through a test window: dropping files, choosing a mode and a name,
 * searching the project list and deleting from it. The core functions are replaced by lambdas that
 * read local variables or the fixture's list, so a test changes those and then watches the screen
 * follow. Loading and deleting finish later than the call that starts them, which is why most
 * results are awaited with doczekaj instead of being checked at once.
 */
#include "interface/ekrany/start.h"

#include <QDropEvent>
#include <QMimeData>

#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

struct EkranStartowyTest : testing::Test {
  EkranStartowyTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
  }
  // Waits for the list before the screen is built, so the tests that use this can look for
  // projects at once. It can't serve a test whose list is held back: the wait would not end.
  void pokaz() {
    poczekaj(stan.wczytajProjekty());
    okno.wypelnij(new EkranStartowy(stan));
  }

  std::vector<ProjektInfo> lista;
  Podstawa<funkcje::projekty> projekty{[this] { return lista; }};
  // Gives one empty optional per file, so the answer matches the request in length while telling
  // nothing about any recording.
  Podstawa<funkcje::okna_nagran> okna{[](std::vector<std::string> pliki) {
    return std::vector<std::optional<OknoNagrania>>(pliki.size());
  }};
  StanAplikacji stan;
  OknoProbne okno;
};

TEST_F(EkranStartowyTest, LeadsFromDroppedFilesToTheProjectsName) {
  pokaz();
  EXPECT_TRUE(okno.widac("drop a clip"));
  EXPECT_TRUE(okno.widac("nothing here yet"));
  EXPECT_FALSE(okno.widac("search"));

  std::vector<std::string> pliki;
  // Seven files make the shortened list visible: three are named and the rest become a number, 7 -
  // 3 = 4, hence "+4".
  for (int i = 1; i <= 7; ++i) pliki.push_back("/clips/clip " + std::to_string(i) + ".wav");
  stan.wrzuc(pliki);
  EXPECT_TRUE(okno.widac("clip 3.wav"));
  EXPECT_FALSE(okno.widac("clip 4.wav"));
  EXPECT_TRUE(okno.widac("+4"));
  // The button turns up only after a wait, and even then stays disabled until a mode is picked;
  // "Digest" is what sets Tryb::freeroam.
  EXPECT_TRUE(doczekaj([&] { return okno.widac("Continue"); }));
  EXPECT_FALSE(okno.znajdz("Continue")->isEnabled());
  okno.kliknij("Digest");
  EXPECT_EQ(stan.tryb(), Tryb::freeroam);
  okno.kliknij("Continue");
  EXPECT_TRUE(stan.krokNazwy());

  // The name can be typed at once, and Esc leads back with the files kept.
  EXPECT_FALSE(okno.widac("+4"));
  EXPECT_TRUE(okno.widac("synchronize by sound"));
  okno.pisz("Łódź");
  EXPECT_EQ(stan.nazwa(), "Łódź");
  okno.nacisnij(Qt::Key_Escape);
  EXPECT_FALSE(stan.krokNazwy());
  EXPECT_TRUE(okno.widac("+4"));
}

TEST_F(EkranStartowyTest, TakesDroppedFiles) {
  pokaz();
  QMimeData pliki;
  // One address is not a local file and the two local ones come in the order b, a. The state must
  // end up with just the local paths, sorted.
  pliki.setUrls({QUrl::fromLocalFile("/clips/b.wav"), QUrl("https://example.org/c.wav"),
                 QUrl::fromLocalFile("/clips/a.wav")});
  QWidget* const pole = okno.znajdz("drop a clip: drag files here or click to browse");
  ASSERT_TRUE(pole);
  QDragEnterEvent wejscie({50, 50}, Qt::CopyAction, &pliki, Qt::LeftButton, {});
  QApplication::sendEvent(pole, &wejscie);
  EXPECT_TRUE(wejscie.isAccepted());
  QDropEvent upuszczenie({50, 50}, Qt::CopyAction, &pliki, Qt::LeftButton, {});
  QApplication::sendEvent(pole, &upuszczenie);
  EXPECT_EQ(stan.pliki(), (std::vector<std::string>{"/clips/a.wav", "/clips/b.wav"}));
}

// It said "nothing here yet", as if they were lost.
TEST_F(EkranStartowyTest, SaysThatTheDriveOfTheProjectsIsMissingUntilItIsBack) {
  // Stands for the drive: 0 means it is away and the listing throws, 1 or 2 is how many of the two
  // projects the listing keeps through resize. Both lambdas capture it by reference, so a plain
  // assignment changes what the core answers next.
  unsigned jest = 0;
  const Podstawa<funkcje::projekty> dysk([&] {
    if (!jest) throw Blad(bledy::brak_dysku, {"/media/drive"});
    std::vector<ProjektInfo> projekty{{.id = {"1"}, .nazwa = "first"},
                                      {.id = {"2"}, .nazwa = "second"}};
    projekty.resize(jest);
    return projekty;
  });
  const Podstawa<funkcje::miejsce_projektow> miejsce(
      [&](auto) { return Miejsce{.projektow = jest}; });
  pokaz();
  EXPECT_TRUE(
      okno.widac("Your projects are in /media/drive, which is not there now. Connect that drive."));
  // No event is sent here: the screen has to notice by itself that the drive is back. The later
  // step from 1 to 2 comes with a window activation instead.
  jest = 1;
  EXPECT_TRUE(doczekaj([&] { return okno.widac("first"); }));
  jest = 2;  // restored from the trash in another window
  QEvent powrot(QEvent::WindowActivate);
  QApplication::sendEvent(&okno, &powrot);
  EXPECT_TRUE(doczekaj([&] { return okno.widac("second"); }));
}

TEST_F(EkranStartowyTest, FindsProjectsWhateverTheirAccents) {
  for (const char* nazwa : {"lodz wywiad", "Łódź, dzień drugi", "podcast"})
    lista.push_back({.id = {nazwa}, .nazwa = nazwa});
  pokaz();
  okno.kliknij("search");
  // Capitals, accents and the spaces around the word must all be ignored, so this finds both "lodz
  // wywiad" and "Łódź, dzień drugi". The "x" typed next is added to it, and then nothing matches.
  okno.pisz(" ŁÓDŹ ");
  EXPECT_TRUE(okno.widac("lodz wywiad"));
  EXPECT_TRUE(okno.widac("Łódź, dzień drugi"));
  EXPECT_FALSE(okno.widac("podcast"));
  okno.pisz("x");
  EXPECT_TRUE(okno.widac("no project matches"));
  okno.kliknij("clear");
  EXPECT_TRUE(okno.widac("podcast"));
}

TEST_F(EkranStartowyTest, OnlyTheRowThatTabIsInOffersToDelete) {
  lista = {{.id = {"1"}, .nazwa = "first"}, {.id = {"2"}, .nazwa = "second"}};
  pokaz();
  const QString usun = "delete project; source material stays intact";
  // Counts the bins that can be seen now, by their accessible name; hidden ones may exist in the
  // other rows and don't count.
  const auto ile = [&] {
    return std::ranges::count_if(okno.findChildren<QWidget*>(), [&](const QWidget* w) {
      return w->isVisible() && w->accessibleName() == usun;
    });
  };
  EXPECT_EQ(ile(), 0);
  okno.znajdz("search")->setFocus();
  // Tab goes from a row to its own bin and then to the next row. At each of the four stops exactly
  // one bin is visible, so the previous row must hide its bin as the focus leaves.
  for (const QString& nazwa : {QString("first"), usun, QString("second"), usun}) {
    okno.nacisnij(Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget()->accessibleName(), nazwa);
    EXPECT_EQ(ile(), 1);
  }
}

// The next row slides under the pointer: two projects were gone.
TEST_F(EkranStartowyTest, ADoubleClickOnABinDeletesOneProject) {
  // Removes from the same list that the fixture's projekty returns, so the next listing is one
  // shorter for each project really deleted.
  const Podstawa<funkcje::wyrzuc_projekt> usuwanie(
      [this](IdProjektu id, bool) { std::erase_if(lista, [&](auto& p) { return p.id == id; }); });
  lista = {{.id = {"1"}, .nazwa = "first"},
           {.id = {"2"}, .nazwa = "second"},
           {.id = {"3"}, .nazwa = "third"}};
  pokaz();
  okno.ustawPodwojne(400);
  // Worked out once, before anything is deleted: 24 pixels in from the right edge of the first row
  // and 24 down, in window coordinates. After a deletion the same point lies on the row that moved
  // up, which is what the repeated clicks need.
  const auto kosz = [&] {
    QWidget* const wiersz = okno.znajdz("first");
    return wiersz->mapTo(&okno, QPoint(wiersz->width() - 24, 24));
  }();
  QTest::mouseMove(okno.windowHandle(), kosz);
  for (int i = 0; i < 3; ++i) QTest::mouseClick(okno.windowHandle(), Qt::LeftButton, {}, kosz);
  EXPECT_TRUE(doczekaj([&] { return stan.listaProjektow().size() == 2; }));
  EXPECT_TRUE(stan.wFazie<FazaPusta>());  // nor was the next one opened
  // Outlasts the double-click interval, so the next click starts afresh. The pointer also leaves
  // the row and comes back before that click, which must then delete one more project: 2 becomes
  // 1.
  QTest::qWait(QApplication::doubleClickInterval() + 50);
  QTest::mouseMove(okno.windowHandle(), {5, 5});
  QTest::mouseMove(okno.windowHandle(), kosz);
  QTest::mouseClick(okno.windowHandle(), Qt::LeftButton, {}, kosz);
  EXPECT_TRUE(doczekaj([&] { return stan.listaProjektow().size() == 1; }));
}

// One click deleted for ever where the trash couldn't take the project: on a full disk above all.
TEST_F(EkranStartowyTest, AProjectThatNoTrashTakesStaysUntilItsBinIsPressedAgain) {
  // A pointer, so that the same lambda can first throw the full disk and later the missing trash
  // as the inner error. The list is cleared only when naZawsze is true.
  const RodzajBledu* powod = &bledy::pelny_dysk;
  const Podstawa<funkcje::wyrzuc_projekt> usuwanie([&](IdProjektu, bool naZawsze) {
    if (!naZawsze) throw Blad(bledy::biblioteka, {}, Blad(*powod));
    lista.clear();
  });
  lista = {{.id = {"1"}, .nazwa = "first"}};
  pokaz();
  const auto opis = [&](const char* tekst) {
    return doczekaj([&] { return okno.znajdz("first")->accessibleDescription() == tekst; });
  };
  // Asked twice, because on a full disk repeating the request must not turn into deleting for
  // good.
  for (int i = 0; i < 2; ++i) {
    stan.usunProjekt({"1"});
    EXPECT_TRUE(opis("not deleted: No space left on device"));
  }
  powod = &bledy::bez_kosza;
  // Taken before the request, so the time measured below is never shorter than the time the
  // message has been on show.
  const double przed = teraz();
  stan.usunProjekt({"1"});
  EXPECT_TRUE(opis("no trash: press again to delete for good"));
  QWidget* const wiersz = okno.znajdz("first");
  const QPoint kosz = wiersz->mapTo(&okno, QPoint(wiersz->width() - 24, 24));
  const auto nacisnij = [&] {
    QTest::mouseMove(okno.windowHandle(), kosz);
    QTest::mouseClick(okno.windowHandle(), Qt::LeftButton, {}, kosz);
  };
  nacisnij();
  // A press less than a second after the message must be ignored. If 0.2 s have passed, the wait
  // brings it to 1.3 s, the list must still be full, and the second press deletes. On a slow
  // machine the first press may already have counted, so the check is skipped.
  if (teraz() - przed < 1) {  // nobody has read that yet
    QTest::qWait(1100);
    EXPECT_FALSE(lista.empty());
    nacisnij();
  }
  EXPECT_TRUE(doczekaj([&] { return okno.widac("nothing here yet"); }));
}

// Four recordings on a network drive that slept froze the window for 20 seconds.
TEST_F(EkranStartowyTest, NobodyWaitsForTheDriveOfTheProjects) {
  // Atomic, as the test sets it while the listing spins on another thread. If the screen listed
  // the projects on the window's own thread, the line that sets it would never be reached and the
  // test would hang.
  std::atomic<bool> obudzony = false;
  const Podstawa<funkcje::projekty> dysk([&] {
    while (!obudzony) std::this_thread::yield();
    return std::vector<ProjektInfo>{{.id = {"1"}, .nazwa = "first"}};
  });
  stan.odswiezProjekty();
  okno.wypelnij(new EkranStartowy(stan));
  EXPECT_TRUE(okno.widac("Loading"));
  obudzony = true;
  EXPECT_TRUE(doczekaj([&] { return okno.widac("first"); }));
}

}  // namespace
}  // namespace muravel::interfejs
