/*
 * Clears up the projects folder in use, then drops work files that no known project needs. The
 * list of known folders comes first, since the projects in all of them together decide what is
 * kept. A folder missing from that list would have its projects' work files counted as unneeded.
 */
#include "project/porzadki.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

#include "media/robocze.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/wewnetrzne.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

template <class Z>
std::vector<fs::path> sciezki(const std::vector<Z>& zrodla) {
  std::vector<fs::path> wynik;
  for (const Z& zrodlo : zrodla) wynik.push_back(zrodlo.sciezka.value_or(zrodlo.nazwa));
  return wynik;
}

PotrzebneRobocze potrzebne_projektom(const std::vector<Projekt>& projekty) {
  PotrzebneRobocze potrzebne;
  for (const Projekt& projekt : projekty) {
    potrzebne.zrodla.push_back(projekt.sciezka.value_or(projekt.zrodloNazwa));
    // Clips a and b go in as one entry, {a, b}, in their order; a lone clip adds none.
    if (projekt.klipy.size() >= 2) potrzebne.klipy.push_back(sciezki(projekt.klipy));
    if (!projekt.synchro) continue;
    for (fs::path& plik : sciezki(*projekt.synchro)) potrzebne.na_osi.push_back(std::move(plik));
  }
  return potrzebne;
}

}  // namespace

// The work files belong to all programs of this user, while each may have a projects folder of its
// own (MURAVEL_PROJEKTY). So whoever clears up leaves a note of its folder, one a line.
std::set<fs::path> znane_katalogi(const fs::path& uzywany) {
  const fs::path plik = folder_danych() / "Muravel" / "foldery-projektow.txt";
  // Held until the return, so that reading, adding and writing back are one step for whoever takes
  // this lock.
  const auto blokada = blokada_zapisow();
  std::set<fs::path> katalogi;
  if (istnieje(plik)) {
    std::istringstream linie(caly_plik(plik));
    for (std::string linia; std::getline(linie, linia);) katalogi.insert(linia);
  }
  // Normalised, /a/./b and /a/b are one entry; only a new one causes a rewrite.
  if (katalogi.insert(fs::absolute(uzywany).lexically_normal()).second) {
    std::string tekst;
    for (const fs::path& katalog : katalogi) tekst += katalog.native() + "\n";
    utworz_katalogi(plik.parent_path());
    zapisz_calosc(plik, tekst);
  }
  return katalogi;
}

void posprzataj() {
  const fs::path wlasny = dostepny_katalog_projektow();
  const std::set<fs::path> katalogi = znane_katalogi(wlasny);
  std::error_code kod;
  // A failed look counts as absence too: nothing is removed, though the folder is already noted.
  if (!fs::exists(wlasny, kod)) return;  // before the first one
  posprzataj_projekty(wlasny);
  std::vector<Projekt> projekty;
  for (const fs::path& katalog : katalogi)
    std::ranges::move(projekty_w_katalogu(katalog), std::back_inserter(projekty));
  usun_zbedne_robocze(potrzebne_projektom(projekty));
}

}  // namespace muravel
