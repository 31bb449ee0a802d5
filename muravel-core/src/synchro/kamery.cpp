#include "synchro/kamery.h"

#include <algorithm>

#include "synchro/mapa_czasu.h"
#include "synchro/na_osi.h"
#include "wspolne/blad.h"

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

std::vector<Kamera> lista_kamer(const Projekt& projekt) {
  std::vector<Kamera> kamery;
  if (!projekt.synchro) return kamery;
  const std::vector<PlikSynchro>& pliki = *projekt.synchro;
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    Kamera kamera{i, opis(pliki[i])};
    if (pliki[i].obraz || (mapa_czasu(pliki[i]) && kamera.opis && kamera.opis->obraz))
      kamery.push_back(std::move(kamera));
  }
  std::ranges::stable_partition(kamery, [&](const Kamera& k) { return pliki[k.plik].obraz; });
  return kamery;
}

}  // namespace muravel
