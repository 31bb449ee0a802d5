#include "export/zrodla_eksportu.h"

#include <algorithm>

#include "synchro/kamery.h"
#include "synchro/na_osi.h"
#include "synchro/plan_kamer.h"
#include "wspolne/slyszalne.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// The colour table of a source or camera, while its file exists.
std::optional<std::filesystem::path> tablica_kolorow(const ZnalezionyProjekt& projekt,
                                                     const Montaz& montaz, std::size_t nr) {
  const auto wpis = montaz.kolory.find(std::to_string(nr));
  if (wpis == montaz.kolory.end()) return std::nullopt;
  const std::filesystem::path plik =
      katalog_projektu(projekt.projekty, projekt.id) / "kolory" / nazwa_pliku(wpis->second);
  std::error_code pominiety;
  if (!std::filesystem::is_regular_file(plik, pominiety)) return std::nullopt;
  return plik;
}

// Whether the edit silences the sound of a synchronised file.
bool wyciszony(const Montaz& montaz, std::size_t nr) {
  const auto& sciezki = montaz.sciezki;
  const auto wlasna = std::ranges::find(sciezki, sciezka_dzwieku(nr), &Sciezka::trackID);
  return wlasna != sciezki.end() && !Slyszalne(sciezki)(*wlasna);
}

}  // namespace

std::vector<ZrodloEksportu> zrodla_eksportu(const ZnalezionyProjekt& projekt, const Montaz& montaz,
                                            const ZrodlaProjektu& zrodla) {
  std::vector<ZrodloEksportu> wynik;
  for (std::size_t i = 0; i < zrodla.sciezki.size(); ++i)
    wynik.push_back({.sciezka = zrodla.sciezki[i],
                     .opis = zrodla.opisy[i],
                     .kolory = tablica_kolorow(projekt, montaz, i)});
  return wynik;
}

MaterialSynchro material_synchro(const ZnalezionyProjekt& projekt, const Montaz& montaz) {
  MaterialSynchro material;
  std::vector<ZrodloEksportu> dalsze_kamery;
  const std::vector<std::filesystem::path> sciezki = pliki_synchro_projektu(projekt);
  for (std::size_t i = 0; i < sciezki.size(); ++i) {
    const PlikSynchro& plik = (*projekt.synchro)[i];
    const auto mapa = mapa_czasu(plik);
    if (!mapa) continue;
    ZrodloEksportu zrodlo{
        .sciezka = sciezki[i], .opis = sonduj_z_dlugoscia(sciezki[i]), .mapa = *mapa};
    const bool cichy = wyciszony(montaz, i);
    if (zrodlo.opis.obraz) (plik.obraz ? material.kamery : dalsze_kamery).push_back(zrodlo);
    if (plik.obraz) {
      material.dzwiekWylaczony = cichy;
    } else {
      zrodlo.wylaczone = cichy;
      material.zewnetrzne.push_back(std::move(zrodlo));
    }
  }
  std::ranges::move(dalsze_kamery, std::back_inserter(material.kamery));
  const WidoczneKamery widoczne = widoczne_kamery(montaz, material.kamery.size());
  for (std::size_t i = 0; i < material.kamery.size(); ++i) {
    material.kamery[i].wylaczone = !widoczna(static_cast<std::int32_t>(i), widoczne);
    material.kamery[i].kolory = tablica_kolorow(projekt, montaz, i);
  }
  return material;
}

}  // namespace muravel
