#include "project/przeniesione.h"

#include <algorithm>
#include <cmath>

#include "audio/wav.h"
#include "features/probkowanie.h"
#include "media/robocze.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "project/czas.h"
#include "synchro/na_osi.h"
#include "synchro/przesuniecie.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

struct Nagranie {
  std::optional<std::string>* sciezka;  // where the project keeps it
  std::string* nazwa;
  std::optional<double> trwanie;  // seconds, when the project knows
  std::optional<MapaCzasu> mapa;  // its place on the main recording's timeline

  fs::path miejsce() const { return sciezka->value_or(*nazwa); }
  bool jest() const {
    try {
      otwieralne(*sciezka, *nazwa);
      return true;
    } catch (const BladBiblioteki&) {
      return false;
    }
  }
  void ustaw(const fs::path& plik) const {
    *nazwa = nazwa_pliku(plik);
    *sciezka = tekst_sciezki(plik);
  }
};

bool rownie_dlugie(double a, double b) {
  constexpr double najwieksza_roznica = 1;  // seconds
  return std::abs(a - b) <= najwieksza_roznica;
}

// How long recordings of that name were when they were decoded: their copies in the work folder
// tell.
std::vector<double> dlugosci_zdekodowanych(const fs::path& nagranie) {
  const std::string poczatek = rdzen_pliku_roboczego(nagranie) + "-";
  constexpr std::size_t klucz = 16;
  std::vector<double> wynik;
  for (const fs::directory_entry& wpis : wpisy_katalogu(katalog_roboczy())) {
    const std::string nazwa = wpis.path().filename().native();
    if (!nazwa.starts_with(poczatek) || !nazwa.ends_with(".wav") ||
        nazwa.find_first_not_of("0123456789abcdef", poczatek.size()) != poczatek.size() + klucz)
      continue;
    try {
      const NaglowekWav wav = naglowek_wav(wpis);
      wynik.push_back(double(wav.ramek()) / std::max(wav.czestotliwosc, 1U));
    } catch (const Blad&) {  // a damaged one
    }
  }
  return wynik;
}

class Odnajdywanie {
 public:
  Odnajdywanie(Projekt& projekt, double czestotliwosc);

  bool wskaz(const fs::path& plik);

 private:
  Nagranie* ktore(const fs::path& plik);
  bool pasuje(const Nagranie& nagranie, const fs::path& plik) const;
  bool brzmi(const Nagranie& nagranie, const fs::path& plik) const;
  void znajdz_obok(const Nagranie& nagranie, const fs::path& stary, const fs::path& nowy) const;

  const double utworzony_;          // the project, in seconds since 2001
  std::vector<Nagranie> nagrania_;  // the main one first
};

Odnajdywanie::Odnajdywanie(Projekt& projekt, double czestotliwosc) : utworzony_(projekt.utworzony) {
  if (projekt.klipy.size() > 1) {
    for (Klip& klip : projekt.klipy) {
      if (!klip.sciezka) throw Blad("projekt z kilku klipów");  // nobody knows what to look for
      nagrania_.push_back(
          {&klip.sciezka, &klip.nazwa, double(klip.r1 - klip.r0) / std::max(czestotliwosc, 1.0)});
    }
    return;
  }
  nagrania_.push_back({&projekt.sciezka, &projekt.zrodloNazwa, projekt.trwanie, MapaCzasu{}});
  if (!projekt.synchro) return;
  for (PlikSynchro& plik : *projekt.synchro)
    if (!plik.obraz) nagrania_.push_back({&plik.sciezka, &plik.nazwa, {}, mapa_czasu(plik)});
}

bool Odnajdywanie::wskaz(const fs::path& plik) {
  Nagranie* const wskazane = ktore(plik);
  if (!pasuje(*wskazane, plik)) return false;
  const fs::path stary = wskazane->miejsce();
  wskazane->ustaw(plik);
  for (const Nagranie& inne : nagrania_)
    if (!inne.jest()) znajdz_obok(inne, stary, plik);
  return true;
}

// The one of that name; else the first that is away.
Nagranie* Odnajdywanie::ktore(const fs::path& plik) {
  std::vector<Nagranie*> brakujace;
  for (Nagranie& nagranie : nagrania_)
    if (!nagranie.jest()) brakujace.push_back(&nagranie);
  if (brakujace.empty()) return &nagrania_.front();
  const auto imiennik = std::ranges::find(
      brakujace, plik.filename(), [](const Nagranie* n) { return n->miejsce().filename(); });
  return imiennik == brakujace.end() ? brakujace.front() : *imiennik;
}

bool Odnajdywanie::pasuje(const Nagranie& nagranie, const fs::path& plik) const {
  const OpisMediow opis = sonduj_z_dlugoscia(plik);
  if (nagranie.trwanie) return rownie_dlugie(opis.trwanie, *nagranie.trwanie);
  const std::vector<double> dlugosci = dlugosci_zdekodowanych(nagranie.miejsce());
  if (std::ranges::any_of(dlugosci, [&](double d) { return rownie_dlugie(d, opis.trwanie); }))
    return true;
  const double zmieniony = double(stan_pliku(plik).zmieniony) / 1e9 - od_1970_do_2001;
  return (dlugosci.empty() && zmieniony < utworzony_) || brzmi(nagranie, plik);
}

// Whether it heard what another recording did at the same time.
bool Odnajdywanie::brzmi(const Nagranie& nagranie, const fs::path& plik) const {
  if (!nagranie.mapa) return true;  // it has no place: nothing of it is ever used
  const auto dzwiek = [](const fs::path& skad) {
    CzytnikWav wav(wav_do_synchro(skad, sonduj(skad)));
    return do_16k(wav);
  };
  std::optional<std::vector<float>> szukany;
  for (const Nagranie& inne : nagrania_) {
    if (&inne == &nagranie || !inne.mapa || !inne.jest()) continue;
    if (!szukany) szukany = dzwiek(plik);
    const std::vector<float> znany = dzwiek(**inne.sciezka);
    const double srodek = double(znany.size()) / 16000 / 2;
    const double przesuniecie = nagranie.mapa->wlasny(inne.mapa->na_osi(srodek)) - srodek;
    if (potwierdz_kandydata(znany, *szukany, przesuniecie).ok()) return true;
  }
  return !szukany;  // there is nothing to compare it with
}

void Odnajdywanie::znajdz_obok(const Nagranie& nagranie, const fs::path& stary,
                               const fs::path& nowy) const {
  const fs::path miejsce = nagranie.miejsce();
  for (const fs::path& obok :
       {miejsce.lexically_relative(stary.parent_path()), miejsce.filename()}) {
    const fs::path plik = (nowy.parent_path() / obok).lexically_normal();
    try {
      if (obok.empty() || !istnieje(plik) || !pasuje(nagranie, plik)) continue;
      return nagranie.ustaw(plik);
    } catch (const Blad&) {  // it can't be read: that isn't the one
    }
  }
}

}  // namespace

bool odnajdz_nagrania(Projekt& projekt, std::uint64_t czestotliwosc, const fs::path& plik) {
  if (!Odnajdywanie(projekt, double(czestotliwosc)).wskaz(plik)) return false;
  if (projekt.klipy.size() > 1) ustaw_zrodlo(projekt, *projekt.klipy.front().sciezka);
  if (projekt.klipy.size() == 1) projekt.klipy.front().sciezka = projekt.sciezka;
  if (projekt.synchro)
    for (PlikSynchro& plik_glowny : *projekt.synchro)
      if (plik_glowny.obraz) plik_glowny.sciezka = projekt.sciezka;
  return true;
}

}  // namespace muravel
