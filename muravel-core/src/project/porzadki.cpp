#include "project/porzadki.h"

#include "media/robocze.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"

namespace muravel {
namespace {

template <class Z>
std::vector<std::filesystem::path> sciezki(const std::vector<Z>& zrodla) {
  std::vector<std::filesystem::path> wynik;
  for (const Z& zrodlo : zrodla) wynik.push_back(zrodlo.sciezka.value_or(zrodlo.nazwa));
  return wynik;
}

PotrzebneRobocze potrzebne_projektom(const std::vector<Projekt>& projekty) {
  PotrzebneRobocze potrzebne;
  for (const Projekt& projekt : projekty) {
    potrzebne.zrodla.push_back(projekt.sciezka.value_or(projekt.zrodloNazwa));
    if (projekt.klipy.size() >= 2) potrzebne.klipy.push_back(sciezki(projekt.klipy));
    if (!projekt.synchro) continue;
    for (std::filesystem::path& plik : sciezki(*projekt.synchro))
      potrzebne.na_osi.push_back(std::move(plik));
  }
  return potrzebne;
}

}  // namespace

void posprzataj() {
  const std::filesystem::path projekty = dostepny_katalog_projektow();
  std::error_code kod;
  if (!std::filesystem::exists(projekty, kod)) return;  // before the first one
  posprzataj_projekty(projekty);
  usun_zbedne_robocze(potrzebne_projektom(projekty_w_katalogu(projekty)));
}

}  // namespace muravel
