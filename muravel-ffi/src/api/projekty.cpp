/*
 * Answers the interface's requests about stored projects. A call finds the project by its id,
 * reads or changes its description, analysis or edit, and hands back records converted in
 * przeklad. Saving or replacing the edit, copying and deleting hold blokada_zmian from the first
 * read to the last write, so that what they compare or carry over stays true. Analyses and kotwice
 * are remembered by project id: opening and copying prepare them, deleting forgets them.
 */
#include "muravel-ffi/src/api/projekty.h"

#include <chrono>
#include <cmath>
#include <set>
#include <utility>

#include <fmt/format.h>

#include "media/robocze.h"
#include "muravel-ffi/src/api/kotwice.h"
#include "muravel-ffi/src/api/przeklad.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/czas.h"
#include "project/miejsca.h"
#include "project/otwarte.h"
#include "project/przeniesione.h"
#include "project/zmiany.h"
#include "synchro/plan_kamer.h"
#include "upload/korekty.h"
#include "upload/paczka.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"

namespace muravel::api {
namespace {

namespace fs = std::filesystem;

// Fills in where the recording is, or why it can't be had. Neither when it is missing.
void sprawdz_dostep(const Projekt& projekt, ProjektOtwarty& otwarty) {
  // A BladBiblioteki of another kind ends here with both fields unset; an exception of another
  // type goes on and makes otworz_projekt fail.
  try {
    otwarty.zrodlo = tekst_sciezki(sprawdz_zrodlo(projekt));
  } catch (const BladBiblioteki& blad) {
    if (blad.jest(bledy::zrodlo_nieczytelne)) otwarty.powod = "uprawnienia";
    if (blad.jest(bledy::zrodlo_nie_otwiera)) otwarty.powod = blad.opis().back().szablon;
  }
}

// Of the upload package that may wait; empty when none does. It follows from the analysis, which
// isn't read for nothing: somebody waits.
std::string klucz_paczki(const ZnalezionyProjekt& projekt) try {
  if (lista_kolejki(folder_kolejki()).empty()) return {};
  return muravel::klucz_projektu(analiza_projektu(projekt)->name);
} catch (const Blad&) {  // without an analysis there was nothing to pack
  // The try block spans the whole function, so a Blad from listing the queue also counts as no
  // package.
  return {};
}

// Under the project's lock. An edit without a camera plan leaves the stored one as it is.
Montaz zapisz(ZnalezionyProjekt projekt, const MontazDto& dto,
              const std::optional<Montaz>& zapisany) {
  // Starts without cameras. Then the plan comes from the new edit, else from the stored one, and
  // with neither the edit has none.
  Montaz montaz = montaz_bez_planu(dto);
  if (dto.plan)
    plan_do_montazu(*dto.plan, montaz);
  else if (zapisany)
    przenies_plan_kamer(*zapisany, montaz);
  // The edit goes first: if writing it throws, the description on disk keeps its old time of
  // change.
  zapisz_montaz_json(projekt.projekty, projekt.id, montaz);
  projekt.zmieniony = teraz_od_2001();
  zapisz_opis(projekt.projekty, projekt);
  return montaz;
}

// The same text while nobody has written the description or the edit. Empty when one is so new that
// a coarse clock could give the next one the same time.
std::string stan_plikow(const fs::path& katalog) {
  constexpr std::int64_t mlody = 100'000'000;  // nanoseconds
  // Both times must count nanoseconds from the same epoch. A file written 40 ms ago differs by
  // 40,000,000, less than the limit, and gives the empty text; a time slightly ahead of the clock
  // does too, because of the abs.
  const std::int64_t teraz =
      std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
  std::string stan;
  for (const char* nazwa : {"opis.json", "montaz.json"}) {
    try {
      const auto [rozmiar, zmieniony] = stan_pliku(katalog / nazwa);
      if (std::abs(teraz - zmieniony) < mlody) return "";
      stan += fmt::format("{} {} ", rozmiar, zmieniony);
    } catch (const BladSystemu&) {
      // A file whose state can't be had still takes its place in the text, so the text changes
      // once it appears.
      stan += "- ";
    }
  }
  return stan;
}

}  // namespace

std::vector<ProjektInfo> projekty() {
  const std::vector<Projekt> projekty = projekty_w_katalogu(dostepny_katalog_projektow());
  // A set, so that a recording used by several projects is looked for once, and one call to
  // brakujace covers them all.
  std::set<std::string> nagrania;
  for (const Projekt& projekt : projekty) {
    if (projekt.sciezka) nagrania.insert(*projekt.sciezka);
    for (const Klip& klip : projekt.klipy)
      if (klip.sciezka) nagrania.insert(*klip.sciezka);
  }
  const std::set<std::string> brak = brakujace(std::move(nagrania));
  std::vector<ProjektInfo> wynik;
  for (const Projekt& projekt : projekty)
    wynik.push_back(
        projekt_info(projekt, [&](const std::string& plik) { return !brak.contains(plik); }));
  return wynik;
}

NazwaProjektu wolna_nazwa(NazwaProjektu zyczenie) {
  // No lock is held here; zapisz_jako works out a free name again under its own.
  return {wolna_nazwa_projektu(katalog_projektow(), zyczenie.tekst)};
}

ProjektOtwarty otworz_projekt(IdProjektu id) {
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  const auto analiza = odswiez_analize(projekt);
  przygotuj_kotwice(id.tekst, *analiza);
  ProjektOtwarty otwarty{.info = projekt_info(projekt),
                         .analiza = analiza_dto(analiza),
                         .folder = tekst_sciezki(katalog_projektu(projekt.projekty, id.tekst))};
  if (const auto montaz = wczytaj_montaz(projekt)) otwarty.montaz = montaz_dto(*montaz);
  // Runs last and only fills in fields: a project whose recording can't be reached for a reason
  // known here still opens, with its analysis and edit.
  sprawdz_dostep(projekt, otwarty);
  return otwarty;
}

ProjektInfo zapisz_jako(IdProjektu id, NazwaProjektu nazwa) {
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  const auto analiza = analiza_projektu(projekt);
  const Projekt kopia = zapisz_projekt_jako(projekt.projekty, projekt,
                                            wolna_nazwa_projektu(projekt.projekty, nazwa.tekst));
  // The editor goes on with the copy without opening it.
  zapamietaj_analize(kopia.id, analiza);
  // The copy has an id of its own, so what was prepared for the first project doesn't serve it.
  przygotuj_kotwice(kopia.id, *analiza);
  return projekt_info(kopia);
}

void zmien_nazwe(IdProjektu id, NazwaProjektu nazwa) {
  zmien_opis(katalog_projektow(), id.tekst, [&](Projekt& projekt) {
    projekt.nazwa = nazwa.tekst;
    projekt.zmieniony = teraz_od_2001();
  });
}

void usun_projekt(IdProjektu id) { wyrzuc_projekt(std::move(id), /*na_zawsze=*/true); }

void wyrzuc_projekt(IdProjektu id, bool na_zawsze) {
  ZnalezionyProjekt projekt;
  std::string klucz;
  {
    const auto blokada = blokada_zmian();
    projekt = znajdz_projekt(id.tekst);
    // Must come before the folder is deleted: the key is made from the analysis stored with the
    // project.
    klucz = klucz_paczki(projekt);
    usun_katalog_projektu(projekt.projekty, id.tekst,
                          na_zawsze ? BezKosza::na_zawsze : BezKosza::odmow);
  }
  // Reached only when the folder is gone. If usun_katalog_projektu throws, the remembered analysis
  // and the working files stay, as the project does.
  zapomnij_analize(id.tekst);
  zapomnij_kotwice(id.tekst);
  try {
    usun_robocze(id.tekst + "-");
  } catch (const BladSystemu&) {  // they only take room
  }
  try {
    usun_korekty(projekt);
    if (!klucz.empty()) usun_paczke(klucz);
  } catch (const std::exception& blad) {  // the project is gone all the same
    dziennik("training material not deleted: {}", blad.what());
  }
}

bool wskaz_zrodlo(IdProjektu id, fs::path plik) {
  const UzywaneRobocze uzywane;
  ZnalezionyProjekt znaleziony = znajdz_projekt(id.tekst);
  if (!odnajdz_nagrania(znaleziony, *analiza_projektu(znaleziony), plik)) return false;
  // Only the fields that say where the recordings are go into the description. A name or time of
  // change that zmien_opis hands over is left as it is.
  zmien_opis(znaleziony.projekty, id.tekst, [&](Projekt& projekt) {
    projekt.zrodloNazwa = znaleziony.zrodloNazwa;
    projekt.sciezka = znaleziony.sciezka;
    projekt.klipy = std::move(znaleziony.klipy);
    projekt.synchro = std::move(znaleziony.synchro);
  });
  return true;
}

void zapisz_montaz(IdProjektu id, MontazDto dto) {
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  zapisz(projekt, dto, wczytaj_montaz(projekt));
}

PodmienionyMontaz podmien_montaz(IdProjektu id, MontazDto dto, std::optional<MontazDto> znany) {
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  const std::optional<Montaz> zapisany = wczytaj_montaz(projekt);
  // Compared as the interface's record, the form in which the caller got it. A stored edit with no
  // known one counts as different and is returned unsaved; with nothing stored, the new edit is
  // written whatever the caller knew.
  if (zapisany)
    if (MontazDto obecny = montaz_dto(*zapisany); obecny != znany) return {false, obecny};
  return {true, montaz_dto(zapisz(projekt, dto, zapisany))};
}

ZapisanyProjekt zapisany_projekt(IdProjektu id, std::string znany_stan) {
  const fs::path projekty = katalog_projektow();
  // The state is taken before the contents. A write in between then pairs new contents with an old
  // state, and the next call reads again; the other way round that change would go unnoticed.
  ZapisanyProjekt wynik{.stan = stan_plikow(katalog_projektu(projekty, id.tekst))};
  // An empty state never counts as unchanged. When the states match, info and montaz stay unset.
  if (!wynik.stan.empty() && wynik.stan == znany_stan) return wynik;
  const ZnalezionyProjekt projekt = znajdz_projekt(projekty, id.tekst);
  wynik.info = projekt_info(projekt);
  if (const auto montaz = wczytaj_montaz(projekt)) wynik.montaz = montaz_dto(*montaz);
  return wynik;
}

void zgas_ostrzezenie_skrotu(IdProjektu id) {
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  AnalysisResult analiza = wczytaj_analize(projekt.projekty, id.tekst);
  // Writes the analysis only when the warning was still on; a second call changes nothing on disk.
  if (!std::exchange(analiza.ostrzezenieSkrotu, false)) return;
  zapisz_analize(projekt.projekty, id.tekst, analiza);
}

}  // namespace muravel::api
