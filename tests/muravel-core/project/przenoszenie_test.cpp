/*
 * Moves whole projects from one folder to another and checks that each stays complete in one of
 * the two places, whatever happens on the way. The tests build projects with projekt_probny(), run
 * the move, then ask jest_caly() where a project is whole and ile_w() whether anything was left
 * over. przenies_katalog_projektow() works on the projects folders themselves, while
 * przenies_projekty() takes the folders around them, as katalog_projektow_w() does. Later tests
 * disturb the move by other moves, edits, a vanishing drive or a failure struck at its changes.
 */
#include <fstream>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "awarie.h"
#include "katalog_probny.h"
#include "nowy_proces.h"
#include "project/miejsca.h"
#include "project/zmiany.h"
#include "projekt_probny.h"
#include "wspolne/bledy.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

class Przenoszenie : public ::testing::Test {
 protected:
  // The two trial directories stand for two drives: the old one lies under the temporary directory
  // unless a derived class chooses otherwise.
  explicit Przenoszenie(const fs::path& skad = fs::temp_directory_path()) : dysk_(skad) {}

  const KatalogProbny dysk_, drugi_dysk_{w_pamieci()};
  // These are built from the two directories above and have to be declared after them, as members
  // are initialised in the order of declaration. Neither folder exists yet, and the new one lacks
  // its parent too.
  const fs::path stary_ = dysk_ / "projekty", nowy_ = drugi_dysk_ / "miejsce" / "projekty";

  PrzeniesioneProjekty przenies() { return przenies_katalog_projektow(stary_, nowy_); }
  // Counts what lies directly in the folder, so a project with all its files is one.
  static std::size_t ile_w(const fs::path& katalog) { return wpisy_katalogu(katalog).size(); }
};

TEST_F(Przenoszenie, MovesProjectsAndLeavesTheRest) {
  const Projekt pierwszy = projekt_probny(stary_), drugi = projekt_probny(stary_);
  // Neither a loose file nor an empty folder is a project, so these two stay and are what the old
  // place still holds at the end.
  std::ofstream(stary_ / "notatki.txt") << "x";
  fs::create_directory(stary_ / "pusty");
  EXPECT_EQ(przenies(), (PrzeniesioneProjekty{.przeniesione = 2}));
  for (const Projekt& projekt : {pierwszy, drugi}) EXPECT_TRUE(jest_caly(nowy_, projekt.id));
  EXPECT_EQ(ile_w(nowy_), 2);
  EXPECT_EQ(ile_w(stary_), 2);
  // Nothing is left to move, and what stayed isn't counted as skipped.
  EXPECT_EQ(przenies(), PrzeniesioneProjekty{});
}

TEST_F(Przenoszenie, SkipsAProjectThatTheNewPlaceHas) {
  const Projekt projekt = projekt_probny(stary_);
  // An empty folder with the project's id is enough to take its place: the project is neither
  // merged into it nor lost.
  fs::create_directories(nowy_ / projekt.id);
  EXPECT_EQ(przenies(), (PrzeniesioneProjekty{.pominiete = 1}));
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
  EXPECT_TRUE(fs::is_empty(nowy_ / projekt.id));
}

// Where the mark of an earlier move was left, the project passed for a copy of its own backup.
TEST_F(Przenoszenie, ABackupInTheNewPlaceTakesNoProjectsPlace) {
  const Projekt projekt = projekt_probny(stary_);
  fs::create_directories(nowy_);
  fs::copy(stary_, nowy_, fs::copy_options::recursive);
  // The mark goes to the old place after the copying, so the backup in the new one has none. The
  // move must not conclude from it that the old folder is a copy that may go.
  zapisz(stary_ / projekt.id / ".muravel-kopia", "");
  EXPECT_EQ(przenies(), (PrzeniesioneProjekty{.pominiete = 1}));
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
}

// A recording that was found again there was lost again: that doesn't count as a new edit.
TEST_F(Przenoszenie, WhatAnInterruptedMoveLeftTakesNoProjectsPlace) {
  const std::string stare = dysk_ / "stare", nowe = drugi_dysk_ / "nowe";
  const fs::path stary = katalog_projektow_w(stare), nowy = katalog_projektow_w(nowe);
  const std::string id = projekt_probny(stary).id;
  // A completed move first, so that the program knows of the new place when it later collects from
  // there.
  przenies_projekty(stare, nowe);
  // Marked before the copying, so afterwards the whole project lies in both places and both have
  // the mark.
  zapisz(nowy / id / ".muravel-kopia", "");
  fs::copy(nowy, stary, fs::copy_options::recursive);
  zmien_opis(stary, id, [](Projekt& projekt) { projekt.sciezka = "/nagrania/wywiad.wav"; });
  // Has to choose the project in the place in use, which was edited just now, and clear away the
  // one in the new place.
  odbierz_projekty(stare);
  EXPECT_EQ(znajdz_projekt(stary, id).sciezka, "/nagrania/wywiad.wav");
  EXPECT_TRUE(fs::is_empty(nowy));
}

TEST_F(Przenoszenie, TheSameFolderUnderAnotherNameMovesNothing) {
  const Projekt projekt = projekt_probny(stary_);
  // A link makes the two paths differ as text while the folder is one, so comparing the text
  // wouldn't notice it.
  fs::create_directory_symlink(stary_, dysk_ / "inaczej");
  EXPECT_EQ(przenies_katalog_projektow(stary_, stary_), PrzeniesioneProjekty{});
  EXPECT_EQ(przenies_katalog_projektow(stary_, dysk_ / "inaczej"), PrzeniesioneProjekty{});
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
}

TEST_F(Przenoszenie, AProjectCannotMoveIntoItself) {
  const Projekt projekt = projekt_probny(stary_);
  // The target would lie within what is being copied, and would go when the original is deleted.
  EXPECT_THROW(przenies_katalog_projektow(stary_, stary_ / projekt.id / "nowy"), Blad);
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
}

TEST_F(Przenoszenie, ACopyThatDiffersStopsTheMove) {
  const Projekt projekt = projekt_probny(stary_);
  // The kernel says that this file is empty, but it can be read.
  fs::create_symlink("/proc/version", stary_ / projekt.id / "zmienny");
  try {
    przenies();
    FAIL() << "it was moved";
  } catch (const Blad& blad) {
    // The error names the folder of the project, not the file that differs.
    EXPECT_EQ(blad.tekst(), "kopia " + (stary_ / projekt.id).string() + " niezgodna z oryginałem");
  }
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
  // The rejected copy must be gone. The folder itself has to exist here, as is_empty() throws for
  // a missing one.
  EXPECT_TRUE(fs::is_empty(nowy_));
}

// Those that fitted went there, and the list showed the others only.
TEST_F(Przenoszenie, ADriveThatIsTooSmallGetsNone) {
  std::vector<std::string> projekty;
  for (int i = 0; i < 5; ++i) projekty.push_back(projekt_probny(stary_).id);
  // 1 << 42 bytes are 4398046511104, the 4 TB of the message below. The file has that size without
  // taking the room on the old drive. It is in one project out of five, and the small ones must
  // not go ahead without it.
  fs::resize_file(stary_ / projekty[3] / "kolory/film.cube", std::uintmax_t{1} << 42);  // a hole
  try {
    przenies();
    ADD_FAILURE() << "4 TB fitted";
  } catch (const Blad& blad) {
    EXPECT_TRUE(blad.jest(bledy::za_malo_miejsca)) << blad.tekst();
  }
  EXPECT_EQ(ile_w(stary_), 5);
  EXPECT_EQ(ile_w(nowy_), 0);
}

// Deleting the project around them deleted five others.
TEST_F(Przenoszenie, NoPlaceLiesInWhatIsDeletedAsAWhole) {
  const std::string stare = dysk_ / "stare";
  const fs::path stary = katalog_projektow_w(stare);
  const std::string id = projekt_probny(stary).id;
  fs::create_directory_symlink(stary / id, dysk_ / "inaczej");
  fs::create_directories(dysk_ / "Muravel-robocze");
  // Inside a project, inside it by way of a link to a folder not made yet, the projects folder
  // itself, and within the folder of work files.
  for (const fs::path& gdzie : {stary / id / "kolory", dysk_ / "inaczej" / "nowe", stary,
                                dysk_ / "Muravel-robocze" / "nowe"}) {
    EXPECT_THROW(przenies_projekty(stare, gdzie), Blad) << gdzie;
    // ocen_folder() has to agree with the move, so that a folder it finds good isn't refused
    // afterwards.
    EXPECT_TRUE(ocen_folder(gdzie).blad) << gdzie;
    // The refusal comes before anything is created there.
    EXPECT_FALSE(fs::exists(gdzie / "Muravel-projekty")) << gdzie;
  }
  EXPECT_TRUE(jest_caly(stary, id));
  // A folder next to these is fine, even though it doesn't exist yet.
  EXPECT_EQ(ocen_folder(dysk_ / "obok").blad, std::nullopt);
}

// Each cleared away the copies that the other was making.
TEST_F(Przenoszenie, MovesAskedForAtTheSameTimeLoseNothing) {
  constexpr std::uint32_t ile = 60;
  std::vector<std::string> projekty;
  for (std::uint32_t i = 0; i < ile; ++i) projekty.push_back(projekt_probny(stary_).id);
  // The fork comes before any thread is started, as the child gets a copy of the calling thread
  // alone. Three moves then run at once: the child's, the second thread's and this one.
  const pid_t inny_program = ::fork();
  if (inny_program == 0) {
    // The child leaves by _exit() on both paths, so it neither goes on with the test nor runs the
    // destructors of the trial directories that the parent still uses. Its exit code carries the
    // result.
    try {
      przenies();
    } catch (const Blad&) {
      ::_exit(1);
    }
    ::_exit(0);
  }
  std::thread drugie([&] { EXPECT_NO_THROW(przenies()); });
  EXPECT_NO_THROW(przenies());
  drugie.join();
  // Stays -1 if waitpid() fails, so that can't pass for the child's success.
  int stan = -1;
  ::waitpid(inny_program, &stan, 0);
  EXPECT_EQ(stan, 0);
  for (const std::string& id : projekty) EXPECT_TRUE(jest_caly(nowy_, id));
  // Exactly 60 entries: a half-made copy left beside the projects would be counted as well.
  EXPECT_EQ(ile_w(nowy_), ile);
}

// A change that read its project in the old place wrote it there again, without its other files.
TEST_F(Przenoszenie, AChangeThatHasBegunMovesToo) {
  const std::string id = projekt_probny(stary_).id;
  std::thread przenosiny;
  zmien_opis(stary_, id, [&](Projekt& projekt) {
    // Started from within the change, so the move meets a project that has been read but not yet
    // written. The sleep gives it time to get there; the order of the two doesn't depend on it.
    przenosiny = std::thread([&] { przenies(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    projekt.nazwa = "inna";
  });
  // Joined after the change has ended. Inside the callback it would wait for a move that itself
  // waits for the change.
  przenosiny.join();
  EXPECT_EQ(znajdz_projekt(nowy_, id).nazwa, "inna");
  EXPECT_FALSE(fs::exists(stary_ / id));
}

// A plain user's: root reads everything.
template <class F>
void jako_zwykly_uzytkownik(F&& sprawdz) {
  w_nowym_procesie([&] {
    // Root gives up its rights for an ordinary user id. If that fails, ASSERT leaves the lambda
    // before the check runs, which would prove nothing as root.
    if (::geteuid() == 0) ASSERT_EQ(::seteuid(65534), 0);
    sprawdz();
  });
}

// Neither this move nor any later start of the program got any further.
TEST(PrzenoszenieUzytkownika, AFolderThatCantBeReadIsNamedAndStaysWithItsProject) {
  jako_zwykly_uzytkownik([] {
    // Made after the change of user, so the folders belong to the user who has to write in them.
    const KatalogProbny katalog(w_pamieci());
    for (const char* zmienna : {"APPDATA", "LOCALAPPDATA"})
      ::setenv(zmienna, (katalog / zmienna).c_str(), 1);
    const std::string stare = katalog / "stare", nowe = katalog / "nowe";
    const fs::path stary = katalog_projektow_w(stare);
    const std::vector projekty{projekt_probny(stary).id, projekt_probny(stary).id};
    const fs::path kolory = stary / projekty[0] / "kolory";
    fs::permissions(kolory, fs::perms::none);
    // The cleaning at the start of the program must get past the unreadable folder without
    // throwing.
    EXPECT_NO_THROW(posprzataj_projekty(stary));
    try {
      przenies_projekty(stare, nowe);
      ADD_FAILURE() << "it was moved";
    } catch (const Blad& blad) {
      EXPECT_EQ(blad.tekst(), kolory.string() + ": Permission denied");
    }
    // Given back first, or jest_caly() couldn't read the colours, nor could the trial directory be
    // emptied at the end.
    fs::permissions(kolory, fs::perms::owner_all);
    for (const std::string& id : projekty) EXPECT_TRUE(jest_caly(stary, id));
  });
}

// "Moved 53 projects" of 120: the rest was in no list, also when the drive was back. When the new
// drive went, they were hidden under its mount point.
TEST_F(Przenoszenie, ADriveThatGoesMeanwhileFailsTheMove) {
  const std::string stare = dysk_ / "stare", nowe = drugi_dysk_ / "nowe";
  const fs::path stary = katalog_projektow_w(stare), nowy = katalog_projektow_w(nowe);
  // First the old drive goes, then the new one. In both cases the projects must end up whole in
  // the old place.
  for (const fs::path& znika : {stary, nowy}) {
    fs::remove_all(stary);
    std::vector<std::string> projekty;
    for (int i = 0; i < 5; ++i) projekty.push_back(projekt_probny(stary).id);
    std::thread przenosiny;
    {
      // Holding this lock stops the move at its first project, so the drive can go at a known
      // moment.
      const auto zmiana = blokada_zmian();  // the first project waits for it
      przenosiny = std::thread([&] { EXPECT_THROW(przenies_projekty(stare, nowe), Blad); });
      while (!fs::exists(nowy)) std::this_thread::yield();
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      // Setting the folder aside and making an empty one in its place looks like a drive that was
      // detached.
      fs::rename(znika, znika.parent_path() / "odlaczony");
      fs::create_directory(znika);  // the mount point
    }
    // Outside the block on purpose: the lock has been released there, and the move can go on to
    // its failure.
    przenosiny.join();
    // Nothing may be written to the empty mount point, where it would be hidden once the drive is
    // back.
    EXPECT_TRUE(fs::is_empty(znika));
    fs::remove(znika);
    fs::rename(znika.parent_path() / "odlaczony", znika);
    for (const std::string& id : projekty) EXPECT_TRUE(jest_caly(stary, id)) << znika;
  }
}

class PrzerwanePrzenoszenie : public Przenoszenie, public ::testing::WithParamInterface<Awaria> {
 protected:
  // Here both places lie in w_pamieci(), unlike in the tests above.
  PrzerwanePrzenoszenie() : Przenoszenie(w_pamieci()) {}

  // Runs before each try: the last one may have left the project in either place, and the new
  // project must be the only one.
  void od_nowa() {
    fs::remove_all(stary_);
    fs::remove_all(nowy_);
    projekt_ = projekt_probny(stary_);
  }
  Projekt projekt_;
};
// Each test below runs twice, once with the program dying and once with a full disk.
INSTANTIATE_TEST_SUITE_P(Kazde, PrzerwanePrzenoszenie,
                         ::testing::Values(Awaria::smierc, Awaria::pelny_dysk));

TEST_P(PrzerwanePrzenoszenie, NoProjectIsLostAndTheNextMoveFinishes) {
  uderzaj_przy_kazdej_zmianie(
      GetParam(), {.przygotuj = [&] { od_nowa(); },
                   .dzialanie = [&] { przenies(); },
                   .sprawdz =
                       [&](bool) {
                         // The description in the old place decides which folder counts. As long
                         // as it can be read there, that project must be whole; once it can't, the
                         // new one must be.
                         const bool w_starym = wczytaj_opis(stary_, projekt_.id).has_value();
                         EXPECT_TRUE(jest_caly(w_starym ? stary_ : nowy_, projekt_.id));
                         // What the failure left now looks two days old, so the next move need not
                         // take it for a copy still being made.
                         postarz(dysk_.sciezka());
                         postarz(drugi_dysk_.sciezka());
                         przenies();
                         EXPECT_TRUE(jest_caly(nowy_, projekt_.id));
                         // One entry: the remains of the broken copy were cleared away or
                         // finished, not left beside the project.
                         EXPECT_EQ(ile_w(nowy_), 1);
                         EXPECT_TRUE(fs::is_empty(stary_));
                       }});
}

// The old place stays in use until a move succeeds, so the user goes on working there.
TEST_P(PrzerwanePrzenoszenie, WorkDoneAfterTheInterruptionMovesToo) {
  uderzaj_przy_kazdej_zmianie(
      GetParam(), {.przygotuj = [&] { od_nowa(); },
                   .dzialanie = [&] { przenies(); },
                   .sprawdz =
                       [&](bool) {
                         // The project has already left the old place, so there is nothing to go
                         // on working on.
                         if (!wczytaj_opis(stary_, projekt_.id)) return;
                         zapisz_montaz_json(stary_, projekt_.id, montaz_probny(9));
                         // A later time of change goes with the new montage, as after a real edit.
                         projekt_.zmieniony += 1;
                         zapisz_opis(stary_, projekt_);
                         przenies();
                         // The new place may already hold a full copy with playhead 0 from the
                         // first try. The 9 shows that the later work won over it.
                         EXPECT_EQ(wczytaj_montaz(nowy_, projekt_.id), montaz_probny(9));
                       }});
}

// They were forgotten when the rest moved elsewhere first.
TEST_P(PrzerwanePrzenoszenie, WhatItLeftSomewhereComesToThePlaceInUse) {
  // The first move, from stare to nowe, is broken off, and the second takes what is left in stare
  // to inne. Whatever had reached nowe by then must not be forgotten.
  const std::string stare = dysk_ / "stare", nowe = drugi_dysk_ / "nowe", inne = dysk_ / "inne";
  const fs::path stary = katalog_projektow_w(stare), inny = katalog_projektow_w(inne);
  std::vector<std::string> projekty;
  const auto od_nowa = [&] {
    for (const std::string& miejsce : {stare, nowe, inne}) fs::remove_all(miejsce);
    projekty = {projekt_probny(stary).id, projekt_probny(stary).id};
  };
  uderzaj_przy_kazdej_zmianie(GetParam(), {.przygotuj = od_nowa,
                                           .dzialanie = [&] { przenies_projekty(stare, nowe); },
                                           .sprawdz =
                                               [&](bool caly) {
                                                 // With the old place empty, or the first move
                                                 // complete, no project is left for a second move
                                                 // from there.
                                                 if (caly || fs::is_empty(stary))
                                                   return;  // all are there
                                                 przenies_projekty(stare, inne);
                                                 // Fetches what the broken move left in nowe;
                                                 // together with the move before it, both projects
                                                 // must be in inne.
                                                 odbierz_projekty(inne);
                                                 for (const std::string& id : projekty)
                                                   EXPECT_TRUE(jest_caly(inny, id));
                                                 // A second call finds nothing more to fetch.
                                                 EXPECT_EQ(odbierz_projekty(inne), 0);
                                               }});
}

// The old place stays in use: what was moved before the failure was in no list.
TEST_P(PrzerwanePrzenoszenie, AFailureBringsAllBack) {
  const std::string stare = dysk_ / "stare", nowe = drugi_dysk_ / "nowe";
  const fs::path stary = katalog_projektow_w(stare), nowy = katalog_projektow_w(nowe);
  std::vector<std::string> projekty;
  const auto przenies = [&] { przenies_projekty(stare, nowe); };
  const auto od_nowa = [&] {
    fs::remove_all(stare);
    fs::remove_all(nowe);
    projekty = {projekt_probny(stary).id, projekt_probny(stary).id};
    // Its copy differs: the kernel says that this file is empty, but it can be read.
    const auto ostatni = wpisy_katalogu(stary).back();
    fs::create_symlink("/proc/version", ostatni.path() / "zmienny");
  };
  uderzaj_przy_kazdej_zmianie(GetParam(),
                              {.przygotuj = od_nowa,
                               .dzialanie = [&] { EXPECT_THROW(przenies(), Blad); },
                               .sprawdz =
                                   [&](bool) {
                                     // Right after a strike either place will do, but one of them
                                     // must have the project whole.
                                     for (const std::string& id : projekty)
                                       EXPECT_TRUE(jest_caly(stary, id) || jest_caly(nowy, id));
                                     // An early strike can come before the new folder is made, and
                                     // postarz() can't go through a folder that doesn't exist.
                                     for (const fs::path& miejsce : {stary, nowy})
                                       if (fs::exists(miejsce)) postarz(miejsce);
                                     // The link is still there, so this move fails as well, but
                                     // undisturbed: both projects must return to the old place,
                                     // with no remains in the new one.
                                     EXPECT_THROW(przenies(), Blad);
                                     for (const std::string& id : projekty)
                                       EXPECT_TRUE(jest_caly(stary, id));
                                     EXPECT_EQ(ile_w(stary), 2);
                                     EXPECT_EQ(ile_w(nowy), 0);
                                   }});
}

}  // namespace
}  // namespace muravel
