#include "project/biblioteka.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <set>

#include <fmt/format.h>

#include "platforma/kosz.h"
#include "platforma/pliki.h"
#include "project/czas.h"
#include "project/poprawne.h"
#include "project/wewnetrzne.h"
#include "support/json.h"
#include "support/uuid.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr const char* plik_opisu = "opis.json";
constexpr const char* plik_montazu = "montaz.json";
constexpr const char* plik_analizy = "analiza.json";

// Failures of files and of JSON leave this module as a BladBiblioteki.
template <class F>
auto w_bibliotece(F&& dzialanie) {
  try {
    return dzialanie();
  } catch (const BladSystemu& blad) {
    throw BladBiblioteki(bledy::biblioteka, {}, blad);
  } catch (const BladJson& blad) {
    throw BladBiblioteki(bledy::zly_json, {blad.tekst()});
  }
}

// Nothing when the file is missing or doesn't hold such a record.
template <class R>
std::optional<R> wczytaj(const fs::path& projekty, std::string_view id, const char* nazwa) {
  try {
    return z_pliku_json<R>(katalog_projektu(projekty, id) / nazwa);
  } catch (const Blad&) {
    return std::nullopt;
  }
}

// The next content of a project's file. Its temporary file is named for the process: writes of one
// process never overlap.
NowaTresc nowa_tresc(const fs::path& plik) {
  return {plik, fmt::format("{}.{}.tmp", plik.native(), ::getpid())};
}

// An edit that can't be read now may be whole all the same: written by a newer version, or on a
// drive that is out of reach for a moment. Of a damaged one somebody may save more than we do.
void zachowaj_nieczytelny(const fs::path& projekty, std::string_view id) {
  const fs::path montaz = katalog_projektu(projekty, id) / plik_montazu;
  if (!istnieje(montaz)) return;
  if (auto zapisany = wczytaj<Montaz>(projekty, id, plik_montazu); zapisany && !popraw(*zapisany))
    return;

  std::error_code kod;
  fs::path zachowany;
  for (int i = 1; zachowany.empty() || istnieje(zachowany); ++i) {
    zachowany = montaz.parent_path() / fmt::format("montaz-nieczytelny-{}.json", i);
    if (fs::equivalent(montaz, zachowany, kod)) return;  // by a save that failed later
  }
  fs::create_hard_link(montaz, zachowany, kod);
  if (kod) fs::rename(montaz, zachowany, kod);  // a drive without hard links
  if (kod) throw BladSystemu(kod.value());
}

template <class R>
void zapisz_plik(const fs::path& projekty, std::string_view id, const char* nazwa,
                 const R& rekord) {
  w_bibliotece([&] {
    const fs::path katalog = katalog_projektu(projekty, id);
    const std::string json = do_json(rekord);
    const auto blokada = blokada_zapisow();
    NowaTresc tresc = nowa_tresc(katalog / nazwa);
    tresc.zapisz(json);
    if constexpr (std::is_same_v<R, Montaz>) zachowaj_nieczytelny(projekty, id);
    tresc.podmien();
  });
}

// A folder in the making: deleted with the object, unless it has got its name by then.
class NowyKatalog {
 public:
  explicit NowyKatalog(fs::path sciezka) : sciezka_(std::move(sciezka)) {}
  NowyKatalog(const NowyKatalog&) = delete;
  NowyKatalog& operator=(const NowyKatalog&) = delete;
  ~NowyKatalog() {
    std::error_code pominiety;
    fs::remove_all(sciezka_, pominiety);
  }

  const fs::path& sciezka() const { return sciezka_; }

 private:
  fs::path sciezka_;
};

// Lets `wypelnij` write the project's files. Until all of them are there the folder has a name that
// belongs to no project. The caller holds the lock of all saves.
template <class F>
void dodaj_projekt(const fs::path& projekty, const Projekt& opis, F wypelnij) {
  const std::string json = do_json(opis);
  const fs::path cel = katalog_projektu(projekty, opis.id);
  NowyKatalog katalog(sciezka_tymczasowa(cel));
  wypelnij(katalog.sciezka());
  zapisz_calosc(katalog.sciezka() / plik_opisu, json);
  przemianuj(katalog.sciezka(), cel);
}

// What processes left that were ended in the middle. Whatever can't be looked at stays.
void usun_porzucone(const fs::path& katalog) {
  for (const fs::directory_entry& wpis : wpisy_katalogu(katalog)) try {
      std::error_code kod;
      if (porzucona(wpis))
        usun_katalog(wpis);
      else if (!jest_tymczasowa(wpis) && fs::is_directory(wpis.symlink_status(kod)))
        usun_porzucone(wpis);
    } catch (const BladSystemu& blad) {  // a folder that only others may change
      dziennik("not cleared away: {}: {}", tekst_sciezki(wpis), blad.tekst());
    }
}

}  // namespace

std::unique_lock<WspolnaBlokada> blokada_zapisow() {
  static auto& blokada = *new WspolnaBlokada("zapisy");
  return std::unique_lock(blokada);
}

void usun_projekt(const fs::path& katalog) {
  if (!istnieje(katalog)) return;
  const fs::path usuwany = sciezka_tymczasowa(katalog);
  przemianuj(katalog, usuwany);
  usun_katalog(usuwany);
}

// --- Errors

BladBiblioteki BladBiblioteki::dostepu_zrodla(std::string nazwa, const BladSystemu& przyczyna) {
  switch (przyczyna.kod()) {
    case ENOENT:
    case ENOTDIR:
    case ENODEV:
    case ENXIO:
    case ENOMEDIUM:
      return BladBiblioteki(bledy::zrodlo_niedostepne, {std::move(nazwa)});
    case EACCES:
    case EPERM:
      return BladBiblioteki(bledy::zrodlo_nieczytelne, {std::move(nazwa)});
    default:
      return BladBiblioteki(bledy::zrodlo_nie_otwiera, {std::move(nazwa)}, przyczyna);
  }
}

// --- Projects

fs::path katalog_projektu(const fs::path& projekty, std::string_view id) {
  const fs::path nazwa(id);
  const bool jedna_nazwa = !id.empty() && id != "." && id != ".." && nazwa == nazwa.filename() &&
                           id.find('\0') == id.npos && jest_utf8(id);
  std::error_code kod;
  if (!jedna_nazwa || fs::is_symlink(projekty / nazwa, kod))
    throw BladBiblioteki(bledy::biblioteka, {}, BladSystemu(EINVAL));
  return projekty / nazwa;
}

std::vector<Projekt> projekty_w_katalogu(const fs::path& projekty) {
  std::vector<Projekt> wynik;
  try {
    for (const fs::directory_entry& wpis : wpisy_katalogu(projekty)) {
      if (jest_tymczasowa(wpis)) continue;  // in the making, or being deleted
      if (auto projekt = wczytaj_opis(projekty, wpis.path().filename().native()))
        wynik.push_back(*std::move(projekt));
    }
  } catch (const BladSystemu&) {  // no folder, no projects
  }
  std::ranges::stable_sort(wynik, std::greater(), &Projekt::zmieniony);
  return wynik;
}

ZnalezionyProjekt znajdz_projekt(const fs::path& projekty, std::string_view id) {
  if (auto projekt = wczytaj_opis(projekty, id)) return {*std::move(projekt), projekty};
  throw Blad(bledy::nie_ma_projektu, {std::string(id)});
}

std::string wolna_nazwa_projektu(const fs::path& projekty, std::string_view nazwa) {
  std::set<std::string> zajete;
  for (Projekt& projekt : projekty_w_katalogu(projekty)) zajete.insert(std::move(projekt.nazwa));
  std::string wolna(nazwa);
  for (int n = 2; zajete.contains(wolna); ++n) wolna = fmt::format("{} {}", nazwa, n);
  return wolna;
}

Projekt nowy_projekt(const fs::path& projekty, Projekt opis, const AnalysisResult& analiza,
                     const Montaz& montaz) {
  opis.id = nowy_uuid();
  opis.utworzony = opis.zmieniony = teraz_od_2001();
  w_bibliotece([&] {
    const std::string json_analizy = do_json(analiza), json_montazu = do_json(montaz);
    // Whoever hangs with the lock is waited for: an analysis may have taken an hour.
    static auto& zapisy = *new WspolnaBlokada("zapisy", WspolnaBlokada::do_skutku);
    const std::unique_lock blokada(zapisy);
    dodaj_projekt(projekty, opis, [&](const fs::path& katalog) {
      utworz_katalogi(katalog);
      zapisz_calosc(katalog / plik_analizy, json_analizy);
      zapisz_calosc(katalog / plik_montazu, json_montazu);
    });
  });
  return opis;
}

Projekt zapisz_projekt_jako(const fs::path& projekty, const Projekt& projekt, std::string nazwa) {
  Projekt nowy = projekt;
  nowy.id = nowy_uuid();
  nowy.nazwa = std::move(nazwa);
  nowy.utworzony = nowy.zmieniony = teraz_od_2001();
  w_bibliotece([&] {
    const fs::path stary = katalog_projektu(projekty, projekt.id);
    const auto blokada = blokada_zapisow();
    dodaj_projekt(projekty, nowy,
                  [&](const fs::path& katalog) { kopiuj_katalog(stary, katalog, plik_opisu); });
  });
  return nowy;
}

void usun_katalog_projektu(const fs::path& projekty, std::string_view id, BezKosza bez_kosza) {
  w_bibliotece([&] {
    const fs::path katalog = katalog_projektu(projekty, id);
    const auto blokada = blokada_zapisow();
    if (do_kosza(katalog)) return;
    if (bez_kosza == BezKosza::odmow) throw Blad(bledy::bez_kosza);
    usun_projekt(katalog);
  });
}

void posprzataj_projekty(const fs::path& projekty) {
  const auto blokada = blokada_zapisow();  // nobody who holds it writes now
  usun_porzucone(projekty);
}

// --- Their files

void zapisz_opis(const fs::path& projekty, const Projekt& projekt) {
  zapisz_plik(projekty, projekt.id, plik_opisu, projekt);
}

std::optional<Projekt> wczytaj_opis(const fs::path& projekty, std::string_view id) {
  auto projekt = wczytaj<Projekt>(projekty, id, plik_opisu);
  if (projekt) projekt->id = id;
  return projekt;
}

void zapisz_montaz_json(const fs::path& projekty, std::string_view id, const Montaz& montaz) {
  zapisz_plik(projekty, id, plik_montazu, montaz);
}

std::optional<Montaz> wczytaj_montaz(const fs::path& projekty, std::string_view id) {
  auto montaz = wczytaj<Montaz>(projekty, id, plik_montazu);
  if (montaz) popraw(*montaz);
  return montaz;
}

void zapisz_analize(const fs::path& projekty, std::string_view id, const AnalysisResult& analiza) {
  zapisz_plik(projekty, id, plik_analizy, analiza);
}

AnalysisResult wczytaj_analize(const fs::path& projekty, std::string_view id) {
  const fs::path katalog = katalog_projektu(projekty, id);
  try {
    auto analiza = z_pliku_json<AnalysisResult>(katalog / plik_analizy);
    popraw(analiza);
    return analiza;
  } catch (const BladSystemu&) {
    throw BladBiblioteki(bledy::brak_analizy);
  } catch (const BladJson& blad) {
    throw BladBiblioteki(bledy::zly_json, {blad.tekst()});
  }
}

// --- Their sources

void ustaw_zrodlo(Projekt& projekt, const fs::path& plik) {
  projekt.zrodloNazwa = nazwa_pliku(plik);
  projekt.sciezka = tekst_sciezki(plik);
}

fs::path otwieralne(const std::optional<std::string>& sciezka, std::string_view nazwa) {
  if (!sciezka) throw BladBiblioteki(bledy::zrodlo_niedostepne, {std::string(nazwa)});
  try {
    Plik::do_odczytu(*sciezka);
  } catch (const BladSystemu& blad) {
    throw BladBiblioteki::dostepu_zrodla(std::string(nazwa), blad);
  }
  return *sciezka;
}

fs::path sprawdz_zrodlo(const Projekt& projekt) {
  return otwieralne(projekt.sciezka, projekt.zrodloNazwa);
}

bool zsynchronizowany(const Projekt& projekt) {
  return projekt.synchro && !projekt.synchro->empty();
}

std::vector<fs::path> pliki_synchro_projektu(const Projekt& projekt) {
  std::vector<fs::path> pliki;
  if (projekt.synchro)
    for (const PlikSynchro& plik : *projekt.synchro)
      pliki.push_back(otwieralne(plik.sciezka, plik.nazwa));
  return pliki;
}

}  // namespace muravel
