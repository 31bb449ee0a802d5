#include "synchro/ulozenie.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <optional>

#include "synchro/przesuniecie.h"

namespace muravel {
namespace {

// Sound recorders run from start to end, cameras are switched on and off.
const NagranieDoUlozenia& odniesienie(const std::vector<NagranieDoUlozenia>& nagrania) {
  const auto trwanie = [](const NagranieDoUlozenia& n) { return n.koperta.trwanie(); };
  const auto& najdluzsze = *std::ranges::max_element(nagrania, {}, trwanie);
  const auto ocena = [&](const NagranieDoUlozenia& n) {
    return n.bez_obrazu && trwanie(n) >= 0.5 * trwanie(najdluzsze) ? trwanie(n) : -1;
  };
  const auto& rejestrator = *std::ranges::max_element(nagrania, {}, ocena);
  return ocena(rejestrator) < 0 ? najdluzsze : rejestrator;
}

class Ukladanie {
 public:
  Ukladanie(const std::vector<NagranieDoUlozenia>& nagrania, double tolerancja)
      : tolerancja_(tolerancja) {
    const NagranieDoUlozenia& pierwsze = odniesienie(nagrania);
    wynik_.odniesienie = pierwsze.klucz;
    wynik_.ulozone[pierwsze.klucz] = {};
    wedlug_klucza_[pierwsze.klucz] = &pierwsze;
    for (const NagranieDoUlozenia& nagranie : nagrania)
      if (wedlug_klucza_.try_emplace(nagranie.klucz, &nagranie).second)
        pozostale_.push_back(&nagranie);
  }

  std::size_t pozostalo() const { return pozostale_.size(); }

  // False when no recording left is confirmed by any that is placed.
  bool uloz_nastepne();

  Ulozenie wynik() && {
    for (const NagranieDoUlozenia* nagranie : pozostale_)
      wynik_.nieulozone.push_back(nagranie->klucz);
    return std::move(wynik_);
  }

 private:
  struct Kandydat {
    Polozenie polozenie;
    double srodek;  // of the recording, on the common timeline
  };
  std::vector<Kandydat> kandydaci(const NagranieDoUlozenia& nagranie);
  const Potwierdzenie& para(const std::string& ulozone, const NagranieDoUlozenia& nagranie);
  bool zgodne(const Kandydat& a, const Kandydat& b) const {
    return std::abs(a.srodek - b.srodek) < tolerancja_;
  }

  double tolerancja_;
  std::map<std::string, const NagranieDoUlozenia*> wedlug_klucza_;
  std::list<const NagranieDoUlozenia*> pozostale_;
  std::map<std::pair<std::string, std::string>, Potwierdzenie> pary_;  // each searched once
  Ulozenie wynik_;
};

const Potwierdzenie& Ukladanie::para(const std::string& ulozone,
                                     const NagranieDoUlozenia& nagranie) {
  const auto [wpis, nowa] = pary_.try_emplace({ulozone, nagranie.klucz});
  if (nowa)
    wpis->second = szukaj_przesuniecia(wedlug_klucza_.at(ulozone)->koperta, nagranie.koperta);
  return wpis->second;
}

std::vector<Ukladanie::Kandydat> Ukladanie::kandydaci(const NagranieDoUlozenia& nagranie) {
  std::vector<Kandydat> wynik;
  for (const auto& [klucz, polozenie] : wynik_.ulozone) {
    const Potwierdzenie& przez = para(klucz, nagranie);
    if (!przez.ok()) continue;
    const double skala = polozenie.skala_czasu / (1 + przez.dryf_ppm * 1e-6);
    const double poczatek = polozenie.przesuniecie - przez.przesuniecie * skala;
    wynik.push_back({.polozenie = {.przesuniecie = poczatek,
                                   .skala_czasu = skala,
                                   .zgodnych = przez.zgodnych,
                                   .przez = klucz},
                     .srodek = poczatek + skala * 0.5 * nagranie.koperta.trwanie()});
  }
  return wynik;
}

bool Ukladanie::uloz_nastepne() {
  std::uint64_t najwieksze_poparcie = 0;
  std::vector<Kandydat> wybrani;  // everything known of the winner
  std::size_t wybrany = 0;
  auto wybrane = pozostale_.end();
  for (auto nagranie = pozostale_.begin(); nagranie != pozostale_.end(); ++nagranie) {
    const std::vector<Kandydat> mozliwe = kandydaci(**nagranie);
    for (std::size_t i = 0; i < mozliwe.size(); ++i) {
      std::uint64_t poparcie = 0;
      for (const Kandydat& inny : mozliwe)
        if (zgodne(inny, mozliwe[i])) poparcie += inny.polozenie.zgodnych;
      if (poparcie <= najwieksze_poparcie) continue;
      najwieksze_poparcie = poparcie;
      wybrani = mozliwe;
      wybrany = i;
      wybrane = nagranie;
    }
  }
  if (wybrane == pozostale_.end()) return false;

  // Of those who agree, the one with the clearest measurement has the last word.
  const Kandydat zwyciezca = wybrani[wybrany];
  const auto popierajacy = [&](const Kandydat& k) { return zgodne(k, zwyciezca); };
  const Kandydat najpewniejszy = *std::ranges::max_element(
      wybrani, {}, [&](const Kandydat& k) { return popierajacy(k) ? k.polozenie.zgodnych : 0; });
  Polozenie polozenie = najpewniejszy.polozenie;
  for (const Kandydat& k : wybrani)
    if (!popierajacy(k))
      polozenie.niezgodne.emplace_back(k.polozenie.przez, (k.srodek - najpewniejszy.srodek) * 1000);
  wynik_.ulozone[(*wybrane)->klucz] = std::move(polozenie);
  pozostale_.erase(wybrane);
  return true;
}

}  // namespace

Ulozenie uloz_nagrania(const std::vector<NagranieDoUlozenia>& nagrania, double tolerancja,
                       const std::function<void(double)>& postep) {
  if (nagrania.empty()) return {};
  Ukladanie ukladanie(nagrania, tolerancja);
  const double wszystkich = double(std::max<std::size_t>(ukladanie.pozostalo(), 1));
  while (ukladanie.uloz_nastepne()) postep(1 - double(ukladanie.pozostalo()) / wszystkich);
  return std::move(ukladanie).wynik();
}

}  // namespace muravel
