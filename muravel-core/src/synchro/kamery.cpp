#include "synchro/kamery.h"

#include <algorithm>

#include "synchro/mapa_czasu.h"
#include "synchro/na_osi.h"
#include "wspolne/blad.h"
#include "wspolne/tekst.h"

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

// Cameras keep their numbers, which edits are saved with, while the file of one is away: then its
// name has to tell.
bool ma_obraz(const PlikSynchro& plik, const std::optional<OpisMediow>& opis) {
  if (opis || !plik.sciezka) return opis && opis->obraz;
  constexpr std::string_view dzwiekowe[] = {".wav", ".aiff", ".aif", ".caf", ".mp3",
                                            ".m4a", ".flac", ".ogg", ".aac"};
  const std::string rozszerzenie =
      male_ascii(tekst_sciezki(std::filesystem::path(*plik.sciezka).extension()));
  return std::ranges::find(dzwiekowe, rozszerzenie) == std::end(dzwiekowe);
}

}  // namespace

std::vector<Kamera> lista_kamer(const Projekt& projekt) {
  std::vector<Kamera> kamery;
  if (!projekt.synchro) return kamery;
  const std::vector<PlikSynchro>& pliki = *projekt.synchro;
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    Kamera kamera{i, opis(pliki[i])};
    if (pliki[i].obraz || (mapa_czasu(pliki[i]) && ma_obraz(pliki[i], kamera.opis)))
      kamery.push_back(std::move(kamera));
  }
  std::ranges::stable_partition(kamery, [&](const Kamera& k) { return pliki[k.plik].obraz; });
  return kamery;
}

}  // namespace muravel
