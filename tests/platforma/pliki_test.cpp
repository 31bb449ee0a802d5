#include "platforma/pliki.h"

#include <gtest/gtest.h>

#include "katalog_probny.h"
#include "wspolne/blad.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

TEST(NowaTresc, TheTargetIsTheOldOrTheNewFileAndNothingIsLeftBeside) {
  const KatalogProbny katalog;
  const fs::path cel = katalog / "opis.json";
  {
    NowaTresc tresc(cel);
    zapisz_calosc(tresc, "stary");
  }
  {
    NowaTresc porzucona(cel);
    Plik::nowy(porzucona.sciezka()).dopisz({});
  }
  EXPECT_EQ(caly_plik(cel), "stary");
  EXPECT_EQ(std::distance(fs::directory_iterator(katalog.sciezka()), fs::directory_iterator()), 1);
}

TEST(NowaTresc, AFailedMoveKeepsTheTargetAndDeletesTheNewFile) {
  const KatalogProbny katalog;
  const fs::path cel = katalog / "zajety";
  fs::create_directories(cel / "w srodku");  // a folder that holds something can't be replaced
  fs::path tymczasowa;
  {
    NowaTresc tresc(cel);
    tymczasowa = tresc.sciezka();
    EXPECT_THROW(zapisz_calosc(tresc, "nowy"), BladSystemu);
  }
  EXPECT_TRUE(fs::exists(cel / "w srodku"));
  EXPECT_FALSE(fs::exists(tymczasowa));
}

TEST(Plik, AFolderIsNoFileToRead) {
  const KatalogProbny katalog;
  EXPECT_THROW(Plik::do_odczytu(katalog.sciezka()), BladSystemu);
}

}  // namespace
}  // namespace muravel
