/*
 * Decides which recordings of a project count as cameras and whether an edit plays a recording's
 * sound. Listing probes each file. A failed probe doesn't drop a recording, it only leaves the
 * judgement to its file name.
 */
#include "synchro/kamery.h"

#include <algorithm>

#include "synchro/mapa_czasu.h"
#include "synchro/na_osi.h"
#include "wspolne/blad.h"
#include "wspolne/formaty.h"
#include "wspolne/slyszalne.h"

namespace muravel {
namespace {

std::optional<OpisMediow> opis(const PlikSynchro& plik) {
  if (!plik.sciezka) return std::nullopt;
  try {
    return sonduj_z_dlugoscia(*plik.sciezka);
  } catch (const Blad&) {
    return std::nullopt;
  }
}

}  // namespace

bool ma_obraz(const PlikSynchro& plik, const std::optional<OpisMediow>& opis) {
  // A description settles it when there is one. With neither a description nor a path the answer
  // is no.
  if (opis || !plik.sciezka) return opis && opis->obraz;
  return !ma_rozszerzenie(*plik.sciezka, rozszerzenia_dzwieku);
}

bool slychac_nagranie(const Projekt& projekt, const Montaz& montaz, std::size_t plik) {
  const PlikSynchro& nagranie = projekt.synchro->at(plik);
  if (!mapa_czasu(nagranie)) return false;
  const auto sciezka = std::ranges::find(montaz.sciezki, sciezka_dzwieku(plik), &Sciezka::trackID);
  // An edit without a track for this recording says nothing about it, so its use for cutting
  // decides.
  if (sciezka == montaz.sciezki.end()) return nagranie.doCiecia;
  return sciezka->gain > 0 && Slyszalne(montaz.sciezki)(*sciezka);
}

std::vector<Kamera> lista_kamer(const Projekt& projekt) {
  std::vector<Kamera> kamery;
  if (!projekt.synchro) return kamery;
  const std::vector<PlikSynchro>& pliki = *projekt.synchro;
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    Kamera kamera{i, opis(pliki[i])};
    // The main recording is listed even without a place in time or a known picture.
    if (pliki[i].obraz || (mapa_czasu(pliki[i]) && ma_obraz(pliki[i], kamera.opis)))
      kamery.push_back(std::move(kamera));
  }
  // Stable, so that the others keep the project's order and with it their camera numbers.
  std::ranges::stable_partition(kamery, [&](const Kamera& k) { return pliki[k.plik].obraz; });
  return kamery;
}

}  // namespace muravel
