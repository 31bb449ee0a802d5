/*
 * Gives the interface a project's cameras and its plan of shots, and changes such plans. The plan_
 * functions that take a list work on the caller's copy and return the result; nothing reaches the
 * disk until zapisz_plan_kamer.
 */
#include "muravel-ffi/src/api/kamery.h"

#include "project/miejsca.h"
#include "project/otwarte.h"
#include "project/zmiany.h"
#include "synchro/kamery.h"
#include "synchro/mapa_czasu.h"
#include "synchro/plan_kamer.h"

namespace muravel::api {

std::vector<KameraInfo> kamery_projektu(IdProjektu id) {
  const Projekt projekt = znajdz_projekt(id.tekst);
  std::vector<KameraInfo> wynik;
  for (const Kamera& kamera : lista_kamer(projekt)) {
    const PlikSynchro& plik = (*projekt.synchro)[kamera.plik];
    // As players count: from the beginning of the file, where its sound may not have begun.
    const double poczatek = kamera.opis ? kamera.opis->dzwiek.front().poczatek : 0;
    // A file without a time map gets a default one, so its camera is still listed.
    const MapaCzasu mapa = mapa_czasu(plik).value_or(MapaCzasu{}).pliku(poczatek);
    // The number is the length of the list before the camera joins it: 0, 1, 2.
    wynik.push_back({.numer = static_cast<std::uint32_t>(wynik.size()),
                     .nazwa = plik.nazwa,
                     .sciezka = kamera.opis ? plik.sciezka.value_or("") : "",
                     .off = mapa.off,
                     .s = mapa.s,
                     .sciezkaDzwieku = sciezka_dzwieku(kamera.plik),
                     .trwanie = kamera.opis ? kamera.opis->trwanie : 0});
  }
  return wynik;
}

std::vector<std::pair<std::int32_t, Zasieg>> zgodne_nagrania(IdProjektu id) {
  const auto projekt = wczytaj_opis(katalog_projektow(), id.tekst);
  std::vector<std::pair<std::int32_t, Zasieg>> wynik;
  // A project that can't be loaded or has no synchronisation gives an empty list. Recordings
  // without a time map are left out, but the rest keep their own places: with the middle one of
  // three missing, 0 and 2 remain.
  for (std::size_t i = 0; projekt && projekt->synchro && i < projekt->synchro->size(); ++i)
    if (const auto mapa = mapa_czasu((*projekt->synchro)[i]))
      wynik.emplace_back(sciezka_dzwieku(i), mapa->zgodne);
  return wynik;
}

PlanKamerDto plan_kamer(IdProjektu id) {
  // Without a saved edit the plan is made from an empty one.
  return plan_z_montazu(wczytaj_montaz(znajdz_projekt(id.tekst)).value_or(Montaz{}));
}

void zapisz_plan_kamer(IdProjektu id, PlanKamerDto plan) {
  // Held from reading to writing, so that another change made under it can't be overwritten with
  // old data.
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  std::optional<Montaz> montaz = wczytaj_montaz(projekt);
  if (!montaz) throw Blad("brak montażu");
  plan_do_montazu(plan, *montaz);
  zapisz_montaz_json(projekt.projekty, projekt.id, *montaz);
}

std::vector<UjecieDto> plan_ustaw(std::vector<UjecieDto> plan, Zasieg czas, std::int32_t kamera) {
  // The namespace is needed: the name alone would find this function again.
  return muravel::plan_ustaw(plan, czas, kamera);
}

std::vector<UjecieDto> plan_podmien(std::vector<UjecieDto> plan, double czas, std::int32_t kamera) {
  return muravel::plan_podmien(std::move(plan), czas, kamera);
}

std::vector<UjecieDto> plan_przelacz(std::vector<UjecieDto> plan, double czas,
                                     std::int32_t kamera) {
  return muravel::plan_przelacz(plan, czas, kamera);
}

std::vector<UjecieDto> plan_widoczny(std::vector<UjecieDto> plan, WidoczneKamery kamery) {
  return muravel::plan_widoczny(plan, kamery);
}

}  // namespace muravel::api
