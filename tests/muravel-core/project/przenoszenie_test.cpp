#include <fstream>

#include <gtest/gtest.h>

#include "awarie.h"
#include "katalog_probny.h"
#include "project/miejsca.h"
#include "projekt_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

class Przenoszenie : public ::testing::Test {
 protected:
  explicit Przenoszenie(const fs::path& skad = fs::temp_directory_path()) : dysk_(skad) {}

  const KatalogProbny dysk_, drugi_dysk_{w_pamieci()};
  const fs::path stary_ = dysk_ / "projekty", nowy_ = drugi_dysk_ / "miejsce" / "projekty";

  PrzeniesioneProjekty przenies() { return przenies_katalog_projektow(stary_, nowy_); }
  static std::size_t ile_w(const fs::path& katalog) { return wpisy_katalogu(katalog).size(); }
};

TEST_F(Przenoszenie, MovesProjectsAndLeavesTheRest) {
  const Projekt pierwszy = projekt_probny(stary_), drugi = projekt_probny(stary_);
  std::ofstream(stary_ / "notatki.txt") << "x";
  fs::create_directory(stary_ / "pusty");
  EXPECT_EQ(przenies(), (PrzeniesioneProjekty{.przeniesione = 2}));
  for (const Projekt& projekt : {pierwszy, drugi}) EXPECT_TRUE(jest_caly(nowy_, projekt.id));
  EXPECT_EQ(ile_w(nowy_), 2);
  EXPECT_EQ(ile_w(stary_), 2);
  EXPECT_EQ(przenies(), PrzeniesioneProjekty{});
}

TEST_F(Przenoszenie, SkipsAProjectThatTheNewPlaceHas) {
  const Projekt projekt = projekt_probny(stary_);
  fs::create_directories(nowy_ / projekt.id);
  EXPECT_EQ(przenies(), (PrzeniesioneProjekty{.pominiete = 1}));
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
  EXPECT_TRUE(fs::is_empty(nowy_ / projekt.id));
}

TEST_F(Przenoszenie, TheSameFolderUnderAnotherNameMovesNothing) {
  const Projekt projekt = projekt_probny(stary_);
  fs::create_directory_symlink(stary_, dysk_ / "inaczej");
  EXPECT_EQ(przenies_katalog_projektow(stary_, stary_), PrzeniesioneProjekty{});
  EXPECT_EQ(przenies_katalog_projektow(stary_, dysk_ / "inaczej"), PrzeniesioneProjekty{});
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
}

TEST_F(Przenoszenie, AProjectCannotMoveIntoItself) {
  const Projekt projekt = projekt_probny(stary_);
  EXPECT_THROW(przenies_katalog_projektow(stary_, stary_ / projekt.id / "nowy"), BladSystemu);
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
    EXPECT_EQ(blad.tekst(), "kopia " + (stary_ / projekt.id).string() + " niezgodna z oryginałem");
  }
  EXPECT_TRUE(jest_caly(stary_, projekt.id));
  EXPECT_TRUE(fs::is_empty(nowy_));
}

class PrzerwanePrzenoszenie : public Przenoszenie, public ::testing::WithParamInterface<Awaria> {
 protected:
  PrzerwanePrzenoszenie() : Przenoszenie(w_pamieci()) {}

  void od_nowa() {
    fs::remove_all(stary_);
    fs::remove_all(nowy_);
    projekt_ = projekt_probny(stary_);
  }
  Projekt projekt_;
};
INSTANTIATE_TEST_SUITE_P(Kazde, PrzerwanePrzenoszenie,
                         ::testing::Values(Awaria::smierc, Awaria::pelny_dysk));

TEST_P(PrzerwanePrzenoszenie, NoProjectIsLostAndTheNextMoveFinishes) {
  uderzaj_przy_kazdej_zmianie(
      GetParam(), {.przygotuj = [&] { od_nowa(); },
                   .dzialanie = [&] { przenies(); },
                   .sprawdz =
                       [&](bool) {
                         const bool w_starym = wczytaj_opis(stary_, projekt_.id).has_value();
                         EXPECT_TRUE(jest_caly(w_starym ? stary_ : nowy_, projekt_.id));
                         przenies();
                         EXPECT_TRUE(jest_caly(nowy_, projekt_.id));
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
                         if (!wczytaj_opis(stary_, projekt_.id)) return;
                         zapisz_montaz_json(stary_, projekt_.id, montaz_probny(9));
                         projekt_.zmieniony += 1;
                         zapisz_opis(stary_, projekt_);
                         przenies();
                         EXPECT_EQ(wczytaj_montaz(nowy_, projekt_.id), montaz_probny(9));
                       }});
}

}  // namespace
}  // namespace muravel
