#include "platforma/pliki.h"

#include <fstream>

#include <gtest/gtest.h>

#include "katalog_probny.h"
#include "wspolne/blad.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

TEST(NowaTresc, TheTargetIsTheOldOrTheNewFileAndNothingIsLeftBeside) {
  const KatalogProbny katalog;
  const fs::path cel = katalog / (std::string(250, 'x') + ".json");  // no name can be longer
  zapisz_calosc(cel, "stary");
  {
    NowaTresc porzucona(cel);
    Plik::nowy(porzucona.sciezka()).dopisz({});
  }
  EXPECT_EQ(caly_plik(cel), "stary");
  EXPECT_EQ(wpisy_katalogu(katalog.sciezka()).size(), 1);
}

TEST(NowaTresc, AFailedMoveKeepsTheTargetAndDeletesTheNewFile) {
  const KatalogProbny katalog;
  const fs::path cel = katalog / "zajety";
  fs::create_directories(cel / "w srodku");  // a folder that holds something can't be replaced
  fs::path tymczasowa;
  {
    NowaTresc tresc(cel);
    tymczasowa = tresc.sciezka();
    tresc.zapisz("nowy");
    EXPECT_THROW(tresc.podmien(), BladSystemu);
  }
  EXPECT_TRUE(fs::exists(cel / "w srodku"));
  EXPECT_FALSE(fs::exists(tymczasowa));
}

// When a drive went before a copy to it began, the copy made the projects folder anew, under the
// mount point. That passed for the drive from then on.
TEST(KopiujKatalog, MakesNoFolderAroundTheCopy) {
  const KatalogProbny katalog;
  fs::create_directory(katalog / "projekt");
  EXPECT_THROW(kopiuj_katalog(katalog / "projekt", katalog / "odlaczony" / "projekt"), BladSystemu);
  EXPECT_FALSE(fs::exists(katalog / "odlaczony"));
}

TEST(Plik, RoomIsMadeInsideWithoutLosingAByte) {
  const KatalogProbny katalog;
  std::string tresc(20 << 20, '\0');  // more than is moved at once
  for (std::size_t i = 0; i < tresc.size(); ++i) tresc[i] = static_cast<char>(i * 2654435761 >> 24);
  Plik plik = Plik::nowy(katalog / "dlugi");
  plik.dopisz(std::as_bytes(std::span(tresc)));
  plik.rozsun(10, 36);
  plik.zamknij();
  const std::string nowa = caly_plik(katalog / "dlugi");
  EXPECT_EQ(nowa.size(), tresc.size() + 36);
  EXPECT_TRUE(nowa.starts_with(std::string_view(tresc).substr(0, 10)));
  EXPECT_TRUE(nowa.ends_with(std::string_view(tresc).substr(10)));
}

TEST(NowaTresc, ALinkThatLiesInTheWayIsNotFollowed) {
  const KatalogProbny katalog;
  std::ofstream(katalog / "obcy") << "obcy";
  fs::create_symlink(katalog / "obcy", katalog / "tymczasowy");
  NowaTresc tresc(katalog / "cel", katalog / "tymczasowy");
  tresc.zapisz("nowy");
  tresc.podmien();
  EXPECT_EQ(caly_plik(katalog / "obcy"), "obcy");
  EXPECT_EQ(caly_plik(katalog / "cel"), "nowy");
}

TEST(Plik, AFolderIsNoFileToRead) {
  const KatalogProbny katalog;
  EXPECT_THROW(Plik::do_odczytu(katalog.sciezka()), BladSystemu);
}

}  // namespace
}  // namespace muravel
