#include "muravel-ffi/src/api/kamery.h"

#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/zmiany.h"
#include "synchro/kamery.h"
#include "synchro/mapa_czasu.h"
#include "synchro/plan_kamer.h"

namespace muravel::api {

std::vector<KameraInfo> kamery_projektu(IdProjektu id) {
  const Projekt projekt = znajdz_projekt(katalog_projektow(), id.tekst);
  std::vector<KameraInfo> wynik;
  for (const Kamera& kamera : lista_kamer(projekt)) {
    const PlikSynchro& plik = (*projekt.synchro)[kamera.plik];
    const MapaCzasu mapa = mapa_czasu(plik).value_or(MapaCzasu{});
    wynik.push_back({.numer = static_cast<std::uint32_t>(wynik.size()),
                     .nazwa = plik.nazwa,
                     .sciezka = plik.sciezka.value_or(""),
                     .off = mapa.off,
                     .s = mapa.s,
                     .sciezkaDzwieku = sciezka_dzwieku(kamera.plik),
                     .trwanie = kamera.opis ? kamera.opis->trwanie : 0});
  }
  return wynik;
}

PlanKamerDto plan_kamer(IdProjektu id) {
  const auto projekty = katalog_projektow();
  const Projekt projekt = znajdz_projekt(projekty, id.tekst);
  return plan_z_montazu(wczytaj_montaz(projekty, projekt.id).value_or(Montaz{}));
}

void zapisz_plan_kamer(IdProjektu id, PlanKamerDto plan) {
  const auto projekty = katalog_projektow();
  const auto blokada = blokada_projektu(id.tekst);
  const Projekt projekt = znajdz_projekt(projekty, id.tekst);
  std::optional<Montaz> montaz = wczytaj_montaz(projekty, projekt.id);
  if (!montaz) throw Blad("brak montażu");
  plan_do_montazu(plan, *montaz);
  zapisz_montaz_json(projekty, projekt.id, *montaz);
}

std::vector<UjecieDto> plan_ustaw(std::vector<UjecieDto> plan, Zasieg czas, std::int32_t kamera) {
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
