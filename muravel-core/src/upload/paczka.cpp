/*
 * Packs a project's sound, corrections and manifest into a folder and keeps the queue of such
 * folders. A package is built under a name with a leading dot, which `lista_kolejki` skips, and
 * gets its queue name by a rename once it is complete. Deletion goes the other way: first a rename
 * out of the queue, then the removal. Changes to the queue rely on the lock from
 * `blokada_kolejki`, which `usun_z_kolejki` and `usun_niedokonczone` don't take themselves.
 */
#include "upload/paczka.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <ctime>

#include "audio/dzwiek.h"
#include "features/probkowanie.h"
#include "media/eksport_dzwieku.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "project/material.h"
#include "project/otwarte.h"
#include "support/skrot.h"
#include "support/srodowisko.h"
#include "upload/dokument.h"
#include "upload/korekty.h"
#include "upload/zgoda.h"
#include "wspolne/bledy.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view usuwana = ".usuwana";  // a package that is being deleted

// Sixteen digits are the first 8 of the hash's 32 bytes.
std::string skrot16(std::string_view tekst) { return hex_male(sha256(tekst)).substr(0, 16); }

// Whoever trains the models needn't know what the user's files are called.
std::string bez_nazw(std::string tekst) {
  auto korekty = wczytaj_obiekt(tekst);
  if (!korekty) return tekst;
  // The same name gives the same digest each time, so records of one recording can still be
  // matched.
  for (const char* klucz : {"path", "name"})
    if (const auto nazwa = korekty->find(klucz); nazwa != korekty->end() && nazwa->is_string())
      *nazwa = "sha256:" + skrot16(nazwa->get<std::string>());
  return tekst_kanoniczny(*korekty, Uklad::w_wierszach);
}

// The name depends on the recording's name alone, so a later export replaces the package that
// still waits. `usun_niedokonczone` relies on the leading "p".
std::string nazwa_paczki(std::string_view klucz) { return fmt::format("p{}", klucz.substr(0, 8)); }

}  // namespace

std::string klucz_projektu(std::string_view nazwa_nagrania) { return skrot16(nazwa_nagrania); }

fs::path zbuduj_paczke(const ZleceniePaczki& zlecenie) {
  const ZgodaNaWysylke& zgoda = ZgodaNaWysylke::wspolna();
  // Compared again before the package is queued. `jest()` alone would miss a consent that was
  // withdrawn and then given anew in the meantime.
  const int dotad = zgoda.odebrana();
  // First: another export may write them anew while the sound is made.
  const std::string korekty = caly_plik(zlecenie.korekty);
  const std::string ukryte = bez_nazw(korekty);
  const ZnalezionyProjekt projekt = znajdz_projekt(zlecenie.id_projektu);
  const auto analiza = analiza_projektu(projekt);
  const std::string klucz = klucz_projektu(analiza->name);
  Dzwiek probki{.czestotliwosc = 16000};
  probki.kanaly.push_back(do_16k(*dzwiek_projektu(projekt, zlecenie.zrodla)));
  DzwiekWPamieci dzwiek(std::move(probki));

  // Under a name that isn't in the queue: one that can't be finished would stop those behind it.
  const fs::path kolejka = folder_kolejki();
  const std::string nazwa = nazwa_paczki(klucz);
  const fs::path robocza = kolejka / fmt::format(".{}", nazwa);
  // Held until the function returns, because builds of the same project share one working folder.
  // The sound is fetched and resampled before this, so others needn't wait for that.
  const auto blokada = blokada_kolejki();
  usun_katalog(robocza);
  utworz_katalogi(robocza);
  zapisz_flac(dzwiek, robocza / "audio.flac");
  zapisz_calosc(robocza / "corr.json", ukryte);
  // `rev` is the signature of the corrections before their names were hidden, so it equals
  // `podpis_korekt` of the exported file. `corr_sha256` and `corr_bytes` describe the text that is
  // really packed. The duration follows from the resampled sound: 480000 frames are 30 seconds.
  const Manifest manifest{
      .install_id = zlecenie.instalacja,
      .app_version = zlecenie.wersja_aplikacji,
      .project = klucz,
      .model = analiza->modelID,
      .mode = analiza->mode,
      .when = fmt::format("{:%Y-%m-%dT%H:%M:%SZ}", fmt::gmtime(std::time(nullptr))),
      .rev = podpis_tresci_korekt(korekty),
      .duration = double(dzwiek.ramek()) / 16000,
      .audio_sha256 = sha256_pliku(robocza / "audio.flac"),
      .audio_bytes = stan_pliku(robocza / "audio.flac").rozmiar,
      .corr_sha256 = hex_male(sha256(ukryte)),
      .corr_bytes = ukryte.size(),
      .audio_tracks = std::max<std::uint64_t>(zlecenie.zrodla.size(), 1),
      .platform = "linux"};
  zapisz_calosc(robocza / "manifest.json", tekst_kanoniczny(obiekt(manifest), Uklad::w_wierszach));
  // Both checks come after the slow work and before the rename, so a package that fails them never
  // shows up in the queue.
  if (!zgoda.jest() || zgoda.odebrana() != dotad) {  // taken back while the sound was made
    usun_katalog(robocza);
    throw Blad("training material isn't wanted any more");
  }
  if (!wczytaj_opis(projekt.projekty, projekt.id)) {  // deleted meanwhile
    usun_katalog(robocza);
    throw Blad(bledy::nie_ma_projektu, {projekt.id});
  }
  // A folder can't be renamed onto one that still holds files, so the older package has to go
  // first.
  usun_z_kolejki(kolejka / nazwa);
  przemianuj(robocza, kolejka / nazwa);
  return kolejka / nazwa;
}

std::unique_lock<WspolnaBlokada> blokada_kolejki() {
  // Allocated once and never freed, so the lock still works while static objects are destroyed at
  // exit.
  static auto& blokada = *new WspolnaBlokada("kolejka", WspolnaBlokada::do_skutku);
  return std::unique_lock(blokada);
}

// The caller holds the queue's lock. Should the removal be interrupted, its remains lie under
// `usuwana` and not as half a package in the queue.
void usun_z_kolejki(const fs::path& paczka) {
  const fs::path dokad = paczka.parent_path() / usuwana;
  usun_katalog(dokad);  // a deletion that was interrupted
  if (!istnieje(paczka)) return;
  przemianuj(paczka, dokad);
  usun_katalog(dokad);
}

void usun_paczke(std::string_view klucz_projektu) {
  const auto blokada = blokada_kolejki();
  usun_z_kolejki(folder_kolejki() / nazwa_paczki(klucz_projektu));
}

// A package still being built has such a name too, for example ".p1a2b3c4d", so this must not run
// beside `zbuduj_paczke` without the lock.
void usun_niedokonczone(const fs::path& kolejka) {
  for (const fs::directory_entry& wpis : wpisy_katalogu(kolejka)) {
    const std::string nazwa = nazwa_pliku(wpis.path());
    if (nazwa == usuwana || nazwa.starts_with(".p")) usun_katalog(wpis.path());
  }
}

fs::path folder_kolejki() {
  const auto& wybrany = srodowisko().kolejka.tekst();
  const fs::path folder = wybrany ? fs::path(*wybrany) : folder_danych() / "Muravel" / "queue";
  utworz_katalogi(folder);
  return folder;
}

std::vector<fs::path> lista_kolejki(const fs::path& kolejka) try {
  std::vector<std::pair<std::int64_t, fs::path>> paczki;
  for (const fs::directory_entry& wpis : wpisy_katalogu(kolejka)) {
    // The status of the entry itself counts, so a link to a folder is left out.
    const bool folder = fs::is_directory(wpis.symlink_status());
    if (folder && !wpis.path().filename().native().starts_with('.'))
      paczki.emplace_back(czas_powstania(wpis.path()), wpis.path());
  }
  // Oldest first; equal times are ordered by path.
  std::ranges::sort(paczki);
  std::vector<fs::path> wynik;
  for (auto& [czas, paczka] : paczki) wynik.push_back(std::move(paczka));
  return wynik;
} catch (const Blad&) {
  // An error midway gives an empty list, not a partial one.
  return {};
}

}  // namespace muravel
