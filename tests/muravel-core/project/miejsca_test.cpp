/*
 * These tests cover where projects and working files are kept and what can be said about a folder
 * before it is chosen. A place comes from the environment, from a call to ustaw_miejsca or from
 * the defaults, and the first tests fix which of them wins. The others fill temporary folders and
 * check the reported sizes, errors and kind of path.
 */
#include "project/miejsca.h"

#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "katalog_probny.h"
#include "media/robocze.h"
#include "nowy_proces.h"
#include "projekt_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// The environment is read once.
TEST(MiejscaZeSrodowiska, AChosenPlaceHoldsAFolderOfAFixedName) {
  // What the environment gave and the chosen places last as long as the process, so the variables
  // are set in a new one before the first query.
  w_nowym_procesie([] {
    ::unsetenv("MURAVEL_PROJEKTY");
    ::setenv("APPDATA", "/dane", 1);
    ::setenv("LOCALAPPDATA", "/podreczne", 1);
    EXPECT_EQ(katalog_projektow(), "/dane/Muravel/Projekty");
    EXPECT_EQ(katalog_roboczy_w({}), "/podreczne/Muravel/tracks");
    ustaw_miejsca("/dysk", "/dysk 2");
    EXPECT_EQ(katalog_projektow(), "/dysk/Muravel-projekty");
    // An empty argument asks for the default place, even while another one is chosen.
    EXPECT_EQ(katalog_projektow_w({}), "/dane/Muravel/Projekty");
    EXPECT_EQ(katalog_roboczy_w("/dysk 2"), "/dysk 2/Muravel-robocze");
    // A place of nothing but spaces counts as none, so the default returns.
    ustaw_miejsca("  ", {});
    EXPECT_EQ(katalog_projektow(), "/dane/Muravel/Projekty");
  });
}

TEST(MiejscaZeSrodowiska, AFolderFromTheEnvironmentOverridesEveryPlace) {
  w_nowym_procesie([] {
    ::setenv("MURAVEL_PROJEKTY", "/inne", 1);
    ustaw_miejsca("/dysk", {});
    EXPECT_EQ(katalog_projektow(), "/inne");
    // The folder from the environment is used as it stands, with no fixed name added. Only
    // katalog_projektow_w still answers for the place it is given.
    EXPECT_EQ(miejsce_projektow("/dysk").sciezka, "/inne");
    EXPECT_EQ(katalog_projektow_w("/dysk"), "/dysk/Muravel-projekty");
  });
}

// "Nothing here yet", and new projects went under the mount point.
TEST(MiejscaZeSrodowiska, AnEmptyMountPointIsNoPlaceForProjects) {
  const KatalogProbny dysk;
  w_nowym_procesie([&] {
    ::unsetenv("MURAVEL_PROJEKTY");
    ::setenv("APPDATA", (dysk / "dane").c_str(), 1);
    EXPECT_NO_THROW(sprawdz_miejsce_na_projekt());  // the default place is made when needed
    fs::create_directory(dysk / "pusty");
    for (const char* miejsce : {"pusty", "nie ma"}) {
      // An existing but empty folder and an absent one are refused alike, and the checks below
      // make sure that the refusal created nothing in either.
      ustaw_miejsca(dysk / miejsce, {});
      EXPECT_THROW(dostepny_katalog_projektow(), Blad);
      EXPECT_THROW(sprawdz_miejsce_na_projekt(), Blad);
    }
    EXPECT_TRUE(fs::is_empty(dysk / "pusty"));
    EXPECT_FALSE(fs::exists(dysk / "nie ma"));
    // The folder of the fixed name is what marks the place as present; once it exists, the same
    // place is accepted.
    fs::create_directory(dysk / "pusty" / "Muravel-projekty");
    ustaw_miejsca(dysk / "pusty", {});
    EXPECT_NO_THROW(sprawdz_miejsce_na_projekt());
  });
}

TEST(Miejsca, DescribesWhatAPlaceHolds) {
  const KatalogProbny miejsce;
  const std::string sciezka = miejsce.sciezka();
  wstaw_projekt(miejsce / "Muravel-projekty", {.id = "a"});
  const fs::path robocze = miejsce / "Muravel-robocze";
  fs::create_directories(robocze / "glebiej");
  std::ofstream(robocze / "a.wav") << "12345";
  std::ofstream(robocze / "glebiej/b.wav") << "678";

  const Miejsce opis = miejsce_roboczych(sciezka);
  EXPECT_EQ(opis.sciezka, robocze);
  // Only a.wav with its 5 bytes counts here, not the file in the subfolder. Clearing goes deeper
  // and returns 5 + 3 = 8.
  EXPECT_EQ(opis.zajete, 5);
  EXPECT_GT(opis.wolne, 0);
  const OcenaFolderu ocena = ocen_folder(sciezka);
  EXPECT_EQ(ocena.blad, std::nullopt);
  EXPECT_EQ(ocena.projektow, 1);
  EXPECT_GT(ocena.wolne, 0);
  // The trial file used to find out whether the folder can be written must not stay behind.
  EXPECT_FALSE(fs::exists(miejsce / ".muravel-proba-zapisu"));
  EXPECT_EQ(wyczysc_robocze(sciezka), 8);
  EXPECT_EQ(miejsce_roboczych(sciezka).zajete, 0);
}

// The file that a link of this name led to was emptied.
TEST(Miejsca, JudgingAFolderTouchesNothingInIt) {
  const KatalogProbny miejsce;
  zapisz(miejsce / "cudzy", "ważne");
  // The link has the name of the trial file, so opening that name for writing would follow it and
  // truncate "cudzy".
  fs::create_symlink(miejsce / "cudzy", miejsce / ".muravel-proba-zapisu");
  EXPECT_EQ(ocen_folder(miejsce.sciezka()).blad, std::nullopt);
  EXPECT_EQ(caly_plik(miejsce / "cudzy"), "ważne");
}

TEST(Miejsca, SaysWhyAFolderCannotBeWritten) {
  const KatalogProbny miejsce;
  std::ofstream(miejsce / "plik") << "x";
  // The parent is a plain file, so the folder can't be made. Free space is reported all the same.
  const OcenaFolderu ocena = ocen_folder(miejsce / "plik" / "folder");
  EXPECT_EQ(ocena.blad, "File exists");
  EXPECT_GT(ocena.wolne, 0);
}

TEST(Miejsca, ReadsAFoldersKindFromItsPath) {
  // The listed folders match whole path components without regard to case or a final backslash,
  // hence "/chmurazda" is outside "/chmura". A component starting with "OneDrive - " counts even
  // when it isn't listed, while "onedrive2" and "Moj OneDrive" don't.
  const std::vector<std::string> foldery = {R"(C:\Users\Ala\OneDrive\)", "/chmura"};
  const std::vector<std::pair<std::string, bool>> onedrive = {
      {R"(c:\users\ala\onedrive)", true}, {R"(C:\Users\Ala\ONEDRIVE\Muravel)", true},
      {"/chmura/Muravel", true},          {"/chmurazda", false},
      {R"(D:\OneDrive - Żółw\x)", true},  {"/home/ala/onedrive2/x", true},
      {R"(D:\Moj OneDrive)", false},      {"", false}};
  for (const auto& [folder, oczekiwane] : onedrive)
    EXPECT_EQ(w_onedrive(folder, foldery), oczekiwane) << folder;

  EXPECT_TRUE(udzial_sieciowy(R"(\\serwer\nagrania)"));
  EXPECT_FALSE(udzial_sieciowy(R"(\\?\C:\nagrania)"));
  EXPECT_FALSE(udzial_sieciowy(R"(C:\nagrania)"));
}

}  // namespace
}  // namespace muravel
