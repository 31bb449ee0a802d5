#include "cut/zasiegi.h"

#include <algorithm>

namespace muravel {
namespace {

auto pierwsza_po(std::span<const Silence> cisze, double czas) {  // the first that ends after it
  return std::partition_point(cisze.begin(), cisze.end(),
                              [czas](const Silence& cisza) { return cisza.end <= czas; });
}

Zasieg zasieg(const Word& slowo, std::span<const Silence> cisze, double koniec) {
  constexpr double tolerancja = 0.06;  // by how much a recognised edge misses a silence
  constexpr double krotkie = 0.08;     // a word of which only the place is known
  const auto na_poczatku = pierwsza_po(cisze, slowo.start);

  double od = slowo.start;
  for (auto cisza = na_poczatku;
       cisza != cisze.end() && cisza->start <= od + tolerancja && od < slowo.end; ++cisza)
    od = cisza->end;

  double ku = slowo.end;
  auto cisza = pierwsza_po(cisze, ku);
  if (cisza != cisze.end() && cisza->start < ku) ++cisza;
  while (cisza != cisze.begin()) {
    --cisza;
    if (cisza->start < od || cisza->start >= ku || cisza->end < ku - tolerancja) break;
    ku = cisza->start;
  }
  if (od < ku) return {od, std::min(ku, od + 2)};

  // Silence covers the word: it is heard right after, unless that is too far away.
  double po_ciszy = slowo.start;
  for (cisza = na_poczatku; cisza != cisze.end() && cisza->start <= po_ciszy; ++cisza)
    po_ciszy = cisza->end;
  const double nastepna = cisza == cisze.end() ? po_ciszy + krotkie : cisza->start;
  if (slowo.start < po_ciszy && po_ciszy - slowo.start <= 0.6 && po_ciszy + krotkie <= koniec)
    return {po_ciszy, std::min(nastepna, po_ciszy + 0.24)};
  return {slowo.start, std::min(slowo.end, slowo.start + krotkie)};
}

}  // namespace

std::vector<Zasieg> zasiegi(std::span<const Word> slowa, std::span<const Silence> cisze,
                            double koniec) {
  std::vector<Silence> po_kolei(cisze.begin(), cisze.end());
  std::ranges::sort(po_kolei, {}, &Silence::start);
  std::vector<Zasieg> wynik;
  for (const Word& slowo : slowa) {
    Zasieg nowy = zasieg(slowo, po_kolei, koniec);
    if (!wynik.empty() && wynik.back().end > nowy.start) {
      nowy.start = wynik.back().end;
      nowy.end = std::max(nowy.end, nowy.start + 0.01);
    }
    wynik.push_back(nowy);
  }
  return wynik;
}

}  // namespace muravel
