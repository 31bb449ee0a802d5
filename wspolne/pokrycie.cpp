/*
 * Answers which samples of a range are covered. The stored ranges are sorted and disjoint, so
 * their ends ascend too and a query can find its first range by binary search.
 */
#include "wspolne/pokrycie.h"

namespace muravel {

Pokrycie::Pokrycie(std::span<const Seg> fragmenty) {
  std::vector<ZakresProbek> zakresy;
  zakresy.reserve(fragmenty.size());
  for (const Seg& seg : fragmenty)
    if (!seg.cisza) zakresy.push_back({{seg.r0}, {seg.r1}});
  zakresy_ = scalone(std::move(zakresy));
}

// With [0, 10) and [20, 30) stored, [5, 25) gives 5 + 5 = 10.
std::int64_t Pokrycie::ile(ZakresProbek zakres) const {
  std::int64_t wynik = 0;
  auto z = std::ranges::upper_bound(zakresy_, zakres.poczatek, {}, &ZakresProbek::koniec);
  for (; z != zakresy_.end() && z->poczatek < zakres.koniec; ++z)
    wynik += std::min(z->koniec, zakres.koniec) - std::max(z->poczatek, zakres.poczatek);
  // A reversed query can sum below zero: [8, 3) against [0, 10) gives -5.
  return std::max<std::int64_t>(wynik, 0);
}

std::vector<ZakresProbek> Pokrycie::pokryte(ZakresProbek zakres) const {
  std::vector<ZakresProbek> wynik;
  auto z = std::ranges::upper_bound(zakresy_, zakres.poczatek, {}, &ZakresProbek::koniec);
  for (; z != zakresy_.end() && z->poczatek < zakres.koniec; ++z)
    wynik.push_back({std::max(z->poczatek, zakres.poczatek), std::min(z->koniec, zakres.koniec)});
  return wynik;
}

std::vector<ZakresProbek> Pokrycie::braki(ZakresProbek zakres) const {
  std::vector<ZakresProbek> wynik;
  for (const ZakresProbek& z : pokryte(zakres)) {
    if (zakres.poczatek < z.poczatek) wynik.push_back({zakres.poczatek, z.poczatek});
    // The start moves past each covered part, so what is left at the end is the last gap.
    zakres.poczatek = z.koniec;
  }
  if (!zakres.pusty()) wynik.push_back(zakres);
  return wynik;
}

}  // namespace muravel
