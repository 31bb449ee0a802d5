#include "project/przeniesione.h"

#include <algorithm>
#include <cmath>

#include "audio/wav.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "support/liczenie.h"
#include "synchro/na_osi.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr int chwil = 50;           // a second
constexpr double prawie_rowne = 1;  // seconds by which copies of a recording may differ

struct Nagranie {
  std::optional<std::string>* sciezka;  // where the project keeps it
  std::string* nazwa;
  std::optional<double> trwanie;  // seconds, when the project knows
  std::optional<MapaCzasu> mapa;  // its place in the sound that was analysed
  bool jest = sprawdz();

  fs::path miejsce() const { return sciezka->value_or(*nazwa); }
  // The edit counts the sound; pictures may go on for longer.
  bool moze_nim_byc(const OpisMediow& opis) const {
    const auto tyle = [&](double sekund) { return std::abs(sekund - *trwanie) <= prawie_rowne; };
    return !trwanie || tyle(opis.trwanie) ||
           std::ranges::any_of(opis.dzwiek, tyle, &StrumienAudio::trwanie);
  }

 private:
  // Half a copy isn't it, nor a shorter recording of that name from the next memory card.
  bool sprawdz() const {
    try {
      const fs::path plik = otwieralne(*sciezka, *nazwa);
      return !trwanie || sonduj_z_dlugoscia(plik).trwanie >= *trwanie - prawie_rowne;
    } catch (const Blad&) {
      return false;
    }
  }
};

// How loud each moment is, as the ear counts.
std::vector<double> przebieg_glosnosci(const fs::path& wav) {
  CzytnikWav dzwiek(wav);
  const std::int64_t ile = std::max(dzwiek.czestotliwosc() / chwil, 1U);
  std::vector<double> wynik;
  for (std::int64_t od = 0; od + ile <= dzwiek.ramek(); od += ile)
    wynik.push_back(std::log(1e-4 + std::sqrt(srednia_kwadratow(do_mono(dzwiek.czytaj(od, ile))))));
  return wynik;
}

class Odnajdywanie {
 public:
  Odnajdywanie(Projekt& projekt, const AnalysisResult& analiza);

  bool wskaz(const fs::path& plik);

 private:
  const Nagranie* czyj(const fs::path& plik) const;
  const Nagranie* czyj_dzwiek(const std::vector<const Nagranie*>& mozliwe,
                              const fs::path& wav) const;
  std::optional<double> zgodnosc(const MapaCzasu& mapa, const std::vector<double>& glosnosc) const;
  void przenies(const fs::path& stary, const fs::path& nowy);
  void znajdz_obok(const Nagranie& nagranie, const fs::path& stary, const fs::path& nowy);

  const AnalysisResult& analiza_;
  std::vector<Nagranie> nagrania_;  // the main one first
};

Odnajdywanie::Odnajdywanie(Projekt& projekt, const AnalysisResult& analiza) : analiza_(analiza) {
  if (projekt.klipy.size() > 1) {
    const auto sekundy = [&](std::int64_t ramek) {
      return double(ramek) / double(analiza.sampleRate);
    };
    for (Klip& klip : projekt.klipy) {
      if (!klip.sciezka) throw Blad("projekt z kilku klipów");  // nobody knows what to look for
      nagrania_.push_back({&klip.sciezka, &klip.nazwa, sekundy(klip.r1 - klip.r0),
                           MapaCzasu{.off = sekundy(klip.r0)}});
    }
    return;
  }
  nagrania_.push_back({&projekt.sciezka, &projekt.zrodloNazwa, projekt.trwanie, MapaCzasu{}});
  if (!projekt.synchro) return;
  for (PlikSynchro& plik : *projekt.synchro)
    if (!plik.obraz) nagrania_.push_back({&plik.sciezka, &plik.nazwa, {}, mapa_czasu(plik)});
}

bool Odnajdywanie::wskaz(const fs::path& plik) {
  const Nagranie* const wskazane = czyj(plik);
  if (!wskazane) return false;
  const fs::path stary = wskazane->miejsce();
  przenies(stary, plik);
  for (const Nagranie& inne : nagrania_)
    if (!inne.jest) znajdz_obok(inne, stary, plik);
  return true;
}

// Which of those that are away it is: by its name, then by its length, then by its sound.
const Nagranie* Odnajdywanie::czyj(const fs::path& plik) const {
  std::vector<const Nagranie*> mozliwe;
  for (const Nagranie& nagranie : nagrania_)
    if (!nagranie.jest) mozliwe.push_back(&nagranie);
  if (mozliwe.empty()) {  // another copy is wanted
    const auto tutaj = std::ranges::find(nagrania_, plik, &Nagranie::miejsce);
    mozliwe.push_back(tutaj == nagrania_.end() ? &nagrania_.front() : &*tutaj);
  }
  const auto ma_juz_plik = [&](const Nagranie& inne) {  // one file is never two recordings
    std::error_code kod;
    return fs::equivalent(inne.miejsce(), plik, kod) &&
           std::ranges::none_of(mozliwe, [&](auto* n) { return n->miejsce() == inne.miejsce(); });
  };
  if (std::ranges::any_of(nagrania_, ma_juz_plik)) return nullptr;
  const auto inna_nazwa = [&](const Nagranie* n) {
    return n->miejsce().filename() != plik.filename();
  };
  if (!std::ranges::all_of(mozliwe, inna_nazwa)) std::erase_if(mozliwe, inna_nazwa);
  const OpisMediow opis = sonduj_z_dlugoscia(plik);
  std::erase_if(mozliwe, [&](const Nagranie* n) { return !n->moze_nim_byc(opis); });
  if (mozliwe.empty() || (mozliwe.size() == 1 && mozliwe.front()->trwanie))
    return mozliwe.empty() ? nullptr : mozliwe.front();
  return czyj_dzwiek(mozliwe, wav_do_synchro(plik, opis));
}

const Nagranie* Odnajdywanie::czyj_dzwiek(const std::vector<const Nagranie*>& mozliwe,
                                          const fs::path& wav) const {
  const std::vector<double> glosnosc = przebieg_glosnosci(wav);
  const Nagranie *najlepsze = nullptr, *nieslyszane = nullptr;
  double najzgodniej = 0.3;  // any other sound comes to about 0
  for (const Nagranie* nagranie : mozliwe) {
    const auto zgodnosc = nagranie->mapa ? this->zgodnosc(*nagranie->mapa, glosnosc) : std::nullopt;
    if (!zgodnosc && !nieslyszane) nieslyszane = nagranie;
    if (zgodnosc > najzgodniej) najlepsze = nagranie, najzgodniej = *zgodnosc;
  }
  return najlepsze ? najlepsze : nieslyszane;
}

// How well its loudness follows that of the sound that was analysed, from -1 to 1; nothing where
// one of them is silent.
std::optional<double> Odnajdywanie::zgodnosc(const MapaCzasu& mapa,
                                             const std::vector<double>& glosnosc) const {
  const double szczytow = double(analiza_.sampleRate) / double(analiza_.peakStep);
  const auto szczyt = [&](std::size_t chwila) {
    return nasycona<std::int64_t>(mapa.na_osi(double(chwila) / chwil) * szczytow);
  };
  double ile = 0, x = 0, y = 0, xx = 0, yy = 0, xy = 0;
  for (std::size_t i = 0; i < glosnosc.size(); ++i) {
    const std::int64_t od = szczyt(i), do_ = szczyt(i + 1);
    if (od < 0 || do_ > std::ssize(analiza_.hi)) continue;
    int rozpietosc = 0;
    for (std::int64_t j = od; j < do_; ++j)
      rozpietosc = std::max(rozpietosc, analiza_.hi[j] - analiza_.lo[j]);
    const double a = std::log(1 + rozpietosc), b = glosnosc[i];
    ++ile, x += a, y += b, xx += a * a, yy += b * b, xy += a * b;
  }
  const double zmiennosc = (xx - x * x / ile) * (yy - y * y / ile);
  if (!(zmiennosc > 1e-6 * ile * ile)) return std::nullopt;
  return (xy - x * y / ile) / std::sqrt(zmiennosc);
}

// A recording can be part of a project more than once.
void Odnajdywanie::przenies(const fs::path& stary, const fs::path& nowy) {
  for (Nagranie& nagranie : nagrania_) {
    if (nagranie.miejsce() != stary) continue;
    nagranie.jest = true;
    *nagranie.nazwa = nazwa_pliku(nowy);
    *nagranie.sciezka = tekst_sciezki(nowy);
  }
}

void Odnajdywanie::znajdz_obok(const Nagranie& nagranie, const fs::path& stary,
                               const fs::path& nowy) {
  const fs::path miejsce = nagranie.miejsce();
  for (const fs::path& obok :
       {miejsce.lexically_relative(stary.parent_path()), miejsce.filename()}) {
    const fs::path plik = (nowy.parent_path() / obok).lexically_normal();
    try {
      if (obok.empty() || !istnieje(plik)) continue;
      if (const Nagranie* const znalezione = czyj(plik)) przenies(znalezione->miejsce(), plik);
      if (nagranie.jest) return;
    } catch (const Blad&) {  // it can't be read: that isn't the one
    }
  }
}

}  // namespace

bool odnajdz_nagrania(Projekt& projekt, const AnalysisResult& analiza, const fs::path& plik) {
  if (!Odnajdywanie(projekt, analiza).wskaz(plik)) return false;
  if (projekt.klipy.size() > 1) ustaw_zrodlo(projekt, *projekt.klipy.front().sciezka);
  if (projekt.klipy.size() == 1) projekt.klipy.front().sciezka = projekt.sciezka;
  if (projekt.synchro)
    for (PlikSynchro& plik_glowny : *projekt.synchro)
      if (plik_glowny.obraz) plik_glowny.sciezka = projekt.sciezka;
  return true;
}

}  // namespace muravel
