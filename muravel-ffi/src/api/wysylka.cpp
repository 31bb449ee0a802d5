/*
 * Connects the interface's upload calls to the project, package and queue code. A project's
 * listening is judged first, a package is built into the queue's folder, and `wyslij_czekajace`
 * later sends what waits there while it reports progress. Consent and the device's secret are kept
 * elsewhere and only passed through here.
 */
#include "muravel-ffi/src/api/wysylka.h"

#include <cmath>

#include "platforma/poswiadczenia.h"
#include "project/otwarte.h"
#include "review/odsluch.h"
#include "upload/korekty.h"
#include "upload/paczka.h"
#include "upload/sekret.h"
#include "upload/wysylka.h"
#include "upload/zgoda.h"
#include "wspolne/tekst.h"

namespace muravel::api {

WerdyktWysylki werdykt_wysylki(IdProjektu id, std::vector<Seg> segments, Odsluch odsluch) {
  const auto analiza = analiza_projektu(id.tekst);
  const StatystykiOdsluchu statystyki = statystyki_odsluchu(
      odsluch, segments, analiza->cuts, analiza->thresholds.dobre, analiza->sampleRate);
  const std::int64_t styki = statystyki.junctions, slyszane = statystyki.junctions_heard;
  // Without junctions the test below would read 0 >= 0 and qualify an edit that has nothing to
  // hear.
  if (styki < 1) return {.pusty = true};
  // At least half must be heard; doubling avoids rounding. Of 5 junctions 3 are enough (6 >= 5), 2
  // are not (4 < 5).
  return {.kwalifikuje = 2 * slyszane >= styki, .styki = styki, .slyszane = slyszane};
}

std::string klucz_projektu(IdProjektu id) {
  return muravel::klucz_projektu(analiza_projektu(id.tekst)->name);
}

// Without `muravel::` the name would find this function itself and recurse without end.
std::string podpis_korekt(std::filesystem::path korekty) { return muravel::podpis_korekt(korekty); }

std::string zbuduj_paczke(IdProjektu id, std::filesystem::path korekty,
                          std::vector<ZrodloMiksu> zrodla, Instalacja instalacja) {
  return tekst_sciezki(muravel::zbuduj_paczke({.id_projektu = id.tekst,
                                               .korekty = korekty,
                                               .zrodla = std::move(zrodla),
                                               .instalacja = instalacja.id,
                                               .wersja_aplikacji = instalacja.wersja_aplikacji}));
}

std::uint32_t czekajace_paczki() try {
  return static_cast<std::uint32_t>(lista_kolejki(folder_kolejki()).size());
} catch (const Blad&) {  // no folder, no packages
  return 0;
}

void wyslij_czekajace(Strumien<PostepWysylki> postep) {
  // Counted before sending starts, so every item reports the same total.
  const std::uint32_t paczek = static_cast<std::uint32_t>(lista_kolejki(folder_kolejki()).size());
  // Below any fraction by more than the step, so that a first report of 0 gets through.
  double ostatni = -1;
  const WynikKolejki wynik = wyslij_kolejke([&](double ulamek) {
    // Steps under one percent are skipped, but 1 is always passed on. A skipped step answers true,
    // which means carry on; otherwise the listener's own answer decides.
    if (ulamek < 1 && std::abs(ulamek - ostatni) < 0.01) return true;
    ostatni = ulamek;
    return postep.dodaj({ulamek, paczek});
  });
  postep.dodaj(
      {1, paczek, WynikWysylki{wynik.wyslane, wynik.czekajace, wynik.komunikat, wynik.argumenty}});
}

void zgoda_wysylki(bool tak) { ZgodaNaWysylke::wspolna().ustaw(tak); }

void usun_czekajace() { oproznij_kolejke(); }

bool pek_otwarty() { return otwarty_magazyn_poswiadczen(); }

std::optional<std::string> sekret_urzadzenia(bool utworz) {
  return utworz ? zapewnij_sekret_urzadzenia() : odczytaj_sekret_urzadzenia();
}

}  // namespace muravel::api
