/*
 * Checks the settings that decide where projects and work files lie, which model is offered first
 * and on what device models run. The places and the device are set by calls that last for the
 * whole process, so a test that changes them has to think of the next one. The order of the models
 * is tested on folders passed in directly, with files taken away one by one.
 */
#include <gmock/gmock.h>

#include "foldery.h"
#include "katalog_probny.h"
#include "media/robocze.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/src/api/modele.h"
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
  // The project is written to the projects folder inside the old place, while the move is given
  // just the two places.
  nowy_projekt(katalog_projektow_w(stare), {.nazwa = "a"}, {}, {});
  EXPECT_EQ(zawolaj<funkcje::przenies_projekty>(PrzeprowadzkaProjektow{stare, nowe}),
            (PrzeniesioneProjekty{.przeniesione = 1}));
  EXPECT_THAT(projekty_w_katalogu(katalog_projektow_w(nowe)),
              ElementsAre(Field(&Projekt::nazwa, "a")));

  zawolaj<funkcje::ustaw_miejsca>(WybraneMiejsca{.robocze = nowe});
  EXPECT_EQ(katalog_roboczy(), katalog_roboczy_w(nowe));
  // An empty choice brings the default folder back, which the tests that follow need as well.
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

// The one to begin with was always Korund, and without its files every analysis failed.
TEST(Modele, ThoseWithFilesComeFirst) {
  const KatalogProbny katalog;
  const auto pierwszy = [](const std::filesystem::path& modele) {
    // The folders are passed in rather than set, so the cases don't depend on each other or on the
    // settings.
    return api::modele_w_folderach(
               {.modele = modele, .parakeet = modele / "parakeet-onnx"},
               {.rdzen = modele / "whisper-fenka4a-onnx", .reszta = modele / "onnx"})
        .front()
        .nazwa;
  };
  EXPECT_EQ(pierwszy(modele_probne), "Korund");
  EXPECT_EQ(pierwszy(folder_programu / "modele"), "Wolmar CutNet 4.1");
  // When no model has its files, the usual order stays and the list isn't empty.
  EXPECT_EQ(pierwszy(katalog / "none"), "Korund");

  // Files are removed from a copy, as other tests use the same models.
  std::filesystem::copy(modele_probne, katalog / "a", std::filesystem::copy_options::recursive);
  std::filesystem::remove(katalog / "a/korund8_pakiet/tor.json");
  EXPECT_EQ(pierwszy(katalog / "a"), "Wolmar CutNet 4.1");
  // Now neither model is complete, so neither is moved ahead and the usual order is back.
  std::filesystem::remove(katalog / "a/parakeet-onnx/vocab.txt");
  EXPECT_EQ(pierwszy(katalog / "a"), "Korund");
}

TEST(Modele, RunWhereTheSettingSays) {
  // The answer is the device alone, without the prefix auto:.
  EXPECT_EQ(zawolaj<funkcje::ustaw_ort>("auto:dml"), "dml");
  EXPECT_EQ(zawolaj<funkcje::ustaw_ort>("cpu"), "cpu");
}

}  // namespace
}  // namespace muravel
