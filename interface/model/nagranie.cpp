#include "interface/model/nagranie.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "wspolne/liczby.h"

namespace muravel::interfejs {

Nagranie::Nagranie(ProjektOtwarty projekt)
    : projekt_(std::move(projekt)), cisze_(analiza().silences.begin(), analiza().silences.end()) {
  std::ranges::stable_sort(cisze_, {}, &Cisza::start);
  double koniec = -std::numeric_limits<double>::infinity();
  for (const Cisza& cisza : cisze_) ciszeMaxKonca_.push_back(koniec = std::max(koniec, cisza.end));
}

void Nagranie::przejdzNaKopie(ProjektInfo kopia, std::string folder) {
  projekt_.info = std::move(kopia);
  projekt_.folder = std::move(folder);
}

std::int64_t Nagranie::probka(double czas) const {
  return nasycona<std::int64_t>(polowa_od_zera(czas * sampleRate()));
}

std::int64_t Nagranie::dlugosc() const { return probka(analiza().duration); }

bool Nagranie::ustawSiatke(double klatkiNaSekunde) {
  if (siatka_) return false;
  siatka_ = czas_klatki(klatkiNaSekunde, sampleRate());
  return siatka_.has_value();
}

std::int64_t Nagranie::doKlatki(std::int64_t probka) const {
  return siatka_ ? na_klatke(*siatka_, probka) : probka;
}

Zasieg Nagranie::zasiegSlowa(int i) const {
  const auto indeks = static_cast<std::size_t>(i);
  if (indeks < analiza().zasiegiSlow.size()) return analiza().zasiegiSlow[indeks];
  if (indeks >= analiza().words.size()) return {};
  return {analiza().words[indeks].start, analiza().words[indeks].end};
}

int Nagranie::firstWordAtOrAfter(double x) const {
  const auto& slowa = analiza().words;
  return static_cast<int>(
      std::ranges::partition_point(slowa, [&](const Slowo& s) { return s.start < x; }) -
      slowa.begin());
}

int Nagranie::firstWordOverlappingOrAfter(double x) const {
  const int i = firstWordAtOrAfter(x);
  return i > 0 && analiza().words[static_cast<std::size_t>(i - 1)].end > x ? i - 1 : i;
}

std::vector<Cisza> Nagranie::ciszeW(double od, double to) const {
  std::vector<Cisza> wynik;
  const auto pierwsza = std::ranges::upper_bound(ciszeMaxKonca_, od) - ciszeMaxKonca_.begin();
  for (auto cisza = cisze_.begin() + pierwsza; cisza != cisze_.end() && cisza->start < to; ++cisza)
    if (cisza->end > od) wynik.push_back(*cisza);
  return wynik;
}

}  // namespace muravel::interfejs
