#include <gmock/gmock.h>

#include "foldery.h"
#include "katalog_probny.h"
#include "media/robocze.h"
#include "muravel-ffi/klient.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Not;

TEST(Miejsca, AreChosenFilledAndMovedBetween) {
  const KatalogProbny katalog;
  const std::string stare = katalog / "stare", nowe = katalog / "nowe";
  nowy_projekt(katalog_projektow_w(stare), {.nazwa = "a"}, {}, {});
  EXPECT_EQ(zawolaj<funkcje::przenies_projekty>(PrzeprowadzkaProjektow{stare, nowe}),
            (PrzeniesioneProjekty{.przeniesione = 1}));
  EXPECT_THAT(projekty_w_katalogu(katalog_projektow_w(nowe)),
              ElementsAre(Field(&Projekt::nazwa, "a")));

  zawolaj<funkcje::ustaw_miejsca>(WybraneMiejsca{.robocze = nowe});
  EXPECT_EQ(katalog_roboczy(), katalog_roboczy_w(nowe));
  zawolaj<funkcje::ustaw_miejsca>(WybraneMiejsca{});
  EXPECT_NE(katalog_roboczy(), katalog_roboczy_w(nowe));
}

TEST(Modele, AreListedWithWhatTheirFolderLacks) {
  EXPECT_THAT(zawolaj<funkcje::modele>(),
              ElementsAre(Field(&ModelInfo::nazwa, "Korund"),
                          Field(&ModelInfo::nazwa, "Wolmar CutNet 4.1")));
  const ZasobyInfo zasoby = zawolaj<funkcje::sciezki_zasobow>();
  EXPECT_EQ(zasoby.folderModeli, modele_probne);
  EXPECT_EQ(zasoby.folderParakeeta, modele_probne / "parakeet-onnx");
  EXPECT_TRUE(zasoby.wagiParakeeta);
  EXPECT_FALSE(zasoby.kompletne);  // the tests' models are tiny ones
  EXPECT_THAT(zasoby.problemy, Not(IsEmpty()));
}

TEST(Modele, RunWhereTheSettingSays) {
  EXPECT_EQ(zawolaj<funkcje::ustaw_ort>("auto:dml"), "dml");
  EXPECT_EQ(zawolaj<funkcje::ustaw_ort>("cpu"), "cpu");
}

}  // namespace
}  // namespace muravel
