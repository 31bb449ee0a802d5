#include "interface/model/slady.h"

#include <limits>

#include "interface/model/montaz.h"
#include "wspolne/pokrycie.h"

namespace muravel::interfejs {
namespace {

// With something before the first piece and after the last one, every change lies between pieces.
std::vector<Seg> zKrancami(const StanMontazu& stan) {
  using granica = std::numeric_limits<std::int64_t>;
  std::vector<Seg> wynik{{-2, -1}};
  wynik.insert(wynik.end(), stan.segments.begin(), stan.segments.end());
  wynik.push_back({granica::max() - 1, granica::max()});
  return wynik;
}

std::vector<std::int64_t> zmienione(const ZbiorProbek& a, const ZbiorProbek& b) {
  std::vector<std::int64_t> wynik;
  std::ranges::set_symmetric_difference(a.lista(), b.lista(), std::back_inserter(wynik));
  return wynik;
}

std::int64_t ileMaterialu(std::span<const Seg> lista) {
  const Pokrycie jest(lista);
  std::int64_t ile = 0;
  for (const ZakresProbek& z : jest.zakresy()) ile += z.dlugosc();
  return ile;
}

void odwroc(Wspolna<ZbiorProbek>& zbior, const std::vector<std::int64_t>& probki) {
  if (probki.empty()) return;
  zbior.zmien([&](ZbiorProbek& z) {
    for (const std::int64_t probka : probki)
      if (!z.usun(probka)) z.dodaj(probka);
  });
}

}  // namespace

Slad roznica(const StanMontazu& przed, const StanMontazu& po) {
  const std::vector<Seg> a = zKrancami(przed), b = zKrancami(po);
  const std::size_t krotsza = std::min(a.size(), b.size());
  std::size_t p = 0, k = 0;  // pieces that are the same before and after the change
  while (p < krotsza && a[p] == b[p]) ++p;
  while (k < krotsza - p && a[a.size() - 1 - k] == b[b.size() - 1 - k]) ++k;

  // It begins and ends with a piece of the recording that is in both: that is where it is found.
  const auto wspolny = [](const Seg& x, const Seg& y, std::int64_t Seg::*krawedz) {
    return !x.cisza && !y.cisza && x.*krawedz == y.*krawedz;
  };
  while (p + k >= krotsza || !wspolny(a[p], b[p], &Seg::r0)) --p;
  while (p + k >= krotsza || !wspolny(a[a.size() - 1 - k], b[b.size() - 1 - k], &Seg::r1)) --k;

  const auto srodek = [&](const std::vector<Seg>& lista) {
    return std::vector(lista.begin() + static_cast<std::ptrdiff_t>(p),
                       lista.end() - static_cast<std::ptrdiff_t>(k));
  };
  return {.bylo = srodek(a),
          .jest = srodek(b),
          .reczne = zmienione(*przed.handMade, *po.handMade),
          .przeniesione = zmienione(*przed.przeniesione, *po.przeniesione)};
}

bool cofnij(StanMontazu& stan, const Slad& slad, Okolica okolica) {
  std::vector<Seg> lista = zKrancami(stan);
  const auto& jest = slad.jest;
  const auto ten = [&](const Seg& a, const Seg& b) {
    const bool dowolna = okolica == Okolica::dowolna;
    return a.cisza == b.cisza && ((dowolna && &b == &jest.front()) || a.r0 == b.r0) &&
           ((dowolna && &b == &jest.back()) || a.r1 == b.r1);
  };
  for (auto od = lista.begin();; ++od) {
    od = std::search(od, lista.end(), jest.begin(), jest.end(), ten);
    if (od == lista.end()) return false;
    const auto to = od + std::ssize(jest);
    std::vector<Seg> bylo = slad.bylo;
    bylo.front().r0 = od->r0;
    bylo.back().r1 = to[-1].r1;
    // A single piece can be any one: only the right one goes around what was there.
    if (std::ranges::any_of(bylo, [](const Seg& seg) { return seg.r0 >= seg.r1; })) continue;
    // What comes back may be elsewhere by now: it would play twice.
    const std::int64_t przybywa = ileMaterialu(bylo) - ileMaterialu({od, to});
    const std::int64_t dotad = ileMaterialu(lista);
    lista.insert(lista.erase(od, to), bylo.begin(), bylo.end());
    if (ileMaterialu(lista) - dotad != przybywa) return false;
    break;
  }
  stan.segments.zmien(
      [&](std::vector<Seg>& nowa) { nowa.assign(lista.begin() + 1, lista.end() - 1); });
  odwroc(stan.handMade, slad.reczne);
  odwroc(stan.przeniesione, slad.przeniesione);
  return true;
}

}  // namespace muravel::interfejs
