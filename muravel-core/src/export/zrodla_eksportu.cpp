/*
 * Collects the media that an export reads: the plain sources of a project, the cameras and outside
 * sound of a synchronised one, or that sound as mix entries with a gain. Each list starts from the
 * stored project and has the edit laid over it: colour tables, muted tracks, hidden cameras and
 * the edit's own frame rate. Files, sources and cameras are found by number, so the order in which
 * the lists are built decides which setting of the edit meets which file.
 */
#include "export/zrodla_eksportu.h"

#include <algorithm>
#include <limits>

#include "platforma/pliki.h"
#include "project/otwarte.h"
#include "synchro/kamery.h"
#include "synchro/na_osi.h"
#include "synchro/plan_kamer.h"
#include "wspolne/klatki_montazu.h"
#include "wspolne/liczby.h"
#include "wspolne/slyszalne.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// The colour table of a source or camera, while its file exists.
std::optional<std::filesystem::path> tablica_kolorow(const ZnalezionyProjekt& projekt,
                                                     const Montaz& montaz, std::size_t nr) {
  // The key is the number in decimal: source or camera 2 looks under "2".
  const auto wpis = montaz.kolory.find(std::to_string(nr));
  if (wpis == montaz.kolory.end()) return std::nullopt;
  const std::filesystem::path plik =
      katalog_projektu(projekt.projekty, projekt.id) / "kolory" / nazwa_pliku(wpis->second);
  // With an error code, a path that can't be examined counts as having no table instead of
  // throwing.
  std::error_code pominiety;
  if (!std::filesystem::is_regular_file(plik, pominiety)) return std::nullopt;
  return plik;
}

// The film on whose frames the edit was cut: its pictures come as often as the edit counts them.
void licz_jak_montaz(StrumienWideo& obraz, const ZnalezionyProjekt& projekt, const Montaz& montaz) {
  const auto analiza = analiza_projektu(projekt);
  const double koniec = analiza->duration * double(analiza->sampleRate);
  obraz.klatek_na_sekunde = klatki_montazu(montaz.segments, analiza->sampleRate,
                                           najblizsza_calkowita(koniec), obraz.klatek_na_sekunde);
}

// Whether the edit silences the sound of a synchronised file.
bool wyciszony(const Montaz& montaz, std::size_t nr) {
  const auto& sciezki = montaz.sciezki;
  // A track without an entry in the edit counts as heard; whether one with an entry is heard
  // depends on all the tracks together.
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
  // Only the first source with a picture takes the edit's frame rate; later ones keep the rate
  // they came with.
  const auto film = std::ranges::find_if(
      wynik, [](const ZrodloEksportu& zrodlo) { return zrodlo.opis.obraz.has_value(); });
  if (film != wynik.end()) licz_jak_montaz(*film->opis.obraz, projekt, montaz);
  return wynik;
}

MaterialSynchro material_synchro(const ZnalezionyProjekt& projekt, const Montaz& montaz) {
  MaterialSynchro material;
  std::vector<ZrodloEksportu> dalsze_kamery;
  for (std::size_t i = 0; projekt.synchro && i < projekt.synchro->size(); ++i) {
    const PlikSynchro& plik = (*projekt.synchro)[i];
    const auto mapa = mapa_czasu(plik);
    // A file without a time map is left out of both lists, yet the files after it keep their index
    // i, by which their sound tracks are found.
    if (!mapa) continue;
    ZrodloEksportu zrodlo{.sciezka = plik.sciezka.value_or(plik.nazwa), .mapa = *mapa};
    std::error_code pominiety;
    const bool jest = std::filesystem::exists(zrodlo.sciezka, pominiety);
    // A missing file can't be probed. Its endless duration keeps it from seeming to end before any
    // moment of the edit.
    if (jest)
      zrodlo.opis = sonduj_z_dlugoscia(zrodlo.sciezka);
    else
      zrodlo.opis.trwanie = std::numeric_limits<double>::infinity();
    if (plik.obraz && zrodlo.opis.obraz) licz_jak_montaz(*zrodlo.opis.obraz, projekt, montaz);
    const bool cichy = wyciszony(montaz, i);
    // A copy goes to the cameras because the same file may be moved into the outside sound below.
    // The camera's own wylaczone is set later, from the camera plan and not from the sound.
    if (ma_obraz(plik, jest ? std::optional(zrodlo.opis) : std::nullopt))
      (plik.obraz ? material.kamery : dalsze_kamery).push_back(zrodlo);
    // The main recording isn't listed as outside sound, so its muting is told by a flag of its
    // own.
    if (plik.obraz) {
      material.dzwiekWylaczony = cichy;
    } else {
      zrodlo.wylaczone = cichy;
      material.zewnetrzne.push_back(std::move(zrodlo));
    }
  }
  // Cameras of the main recording come first whatever the order of the files. With files sound,
  // camera, main film, the last becomes camera 0 and the second camera 1, though their sound
  // tracks still go by file numbers 2 and 1.
  std::ranges::move(dalsze_kamery, std::back_inserter(material.kamery));
  const WidoczneKamery widoczne = widoczne_kamery(montaz, material.kamery.size());
  for (std::size_t i = 0; i < material.kamery.size(); ++i) {
    material.kamery[i].wylaczone = !widoczna(static_cast<std::int32_t>(i), widoczne);
    material.kamery[i].kolory = tablica_kolorow(projekt, montaz, i);
  }
  return material;
}

std::vector<ZrodloMiksu> miks_synchro(const Projekt& projekt, const Montaz& montaz) {
  std::vector<ZrodloMiksu> miks;
  for (const SciezkaNaOsi& sciezka : uloz_projekt_na_osi(projekt, montaz).sciezki) {
    const auto zapisana = std::ranges::find(montaz.sciezki, sciezka.trackID, &Sciezka::trackID);
    const float gain = zapisana == montaz.sciezki.end() ? 1 : zapisana->gain;
    // Undoes sciezka_dzwieku, which must therefore number the tracks of successive files without
    // gaps.
    const auto nr = static_cast<std::size_t>(sciezka.trackID - sciezka_dzwieku(0));
    miks.push_back({tekst_sciezki(sciezka.plik), slychac_nagranie(projekt, montaz, nr) ? gain : 0});
  }
  return miks;
}

}  // namespace muravel
