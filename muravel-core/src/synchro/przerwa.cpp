#include "synchro/przerwa.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "synchro/przesuniecie.h"

namespace muravel {
namespace {

constexpr std::size_t hz = 16000;
constexpr std::size_t najmniej = 24 * hz;  // samples that surely say whether they fit

std::vector<float> czesc(ZrodloDzwieku& dzwiek, const ZakresProbek& zakres) {
  std::vector<float> wynik;
  wynik.reserve(zakres.dlugosc());
  for (Probka od = zakres.poczatek; od < zakres.koniec; od = od + ramek_na_raz)
    std::ranges::copy(do_mono(dzwiek.czytaj(od.nr, std::min(ramek_na_raz, zakres.koniec - od))),
                      std::back_inserter(wynik));
  return wynik;
}

std::vector<float> wstecz(std::vector<float> dzwiek) {
  std::ranges::reverse(dzwiek);
  return dzwiek;
}

bool na_miejscu(const Potwierdzenie& wynik) {
  return wynik.ok() && std::abs(wynik.przesuniecie) < 0.02;
}

// Where B ceases to fit A, though what follows fits elsewhere. They begin together.
std::optional<std::int64_t> przerwa(std::span<const float> a, std::span<const float> b) {
  const std::size_t razem = std::min(a.size(), b.size());
  std::size_t zgodne = 0;
  for (std::size_t ile = razem; ile >= najmniej;) {
    const Potwierdzenie wynik =
        potwierdz_kandydata(a.subspan(zgodne, ile), b.subspan(zgodne, ile), 0);
    if (na_miejscu(wynik)) {
      zgodne += static_cast<std::size_t>(wynik.ostatnie * hz);
      ile = razem - zgodne;
    } else {
      ile /= 2;
    }
  }
  if (zgodne == 0 || razem - zgodne < najmniej) return std::nullopt;
  const auto cichnie = [&](std::span<const float> dzwiek) {  // silence is nowhere out of sync
    return srednia_kwadratow(dzwiek.subspan(zgodne)) <
           0.01 * srednia_kwadratow(dzwiek.first(zgodne));
  };
  if (cichnie(a.first(razem)) || cichnie(b)) return std::nullopt;
  const auto reszta = [&](std::span<const float> dzwiek) {
    return koperta_atakow({dzwiek.begin() + static_cast<std::ptrdiff_t>(zgodne), dzwiek.end()});
  };
  const Potwierdzenie dalej = szukaj_przesuniecia(reszta(a), reszta(b));
  // After a pause A is further on; what fits earlier only repeats itself.
  if (!dalej.ok() || dalej.przesuniecie > -0.02) return std::nullopt;
  // The last place that agrees may lie half behind the pause.
  return static_cast<std::int64_t>(zgodne - std::min(zgodne, 6 * hz));
}

}  // namespace

std::optional<Zasieg> zgodne_do_przerwy(ZrodloDzwieku& a, ZrodloDzwieku& b,
                                        const ZakresProbek& wspolne) {
  const auto [od, ku] = wspolne;
  // A pause moves all that follows: who fits at both ends had none, and needn't be read whole.
  constexpr std::int64_t brzeg = 2 * najmniej;
  if (wspolne.dlugosc() < brzeg) return std::nullopt;
  const auto pasuje = [&](Probka poczatek) {
    const ZakresProbek tu{poczatek, poczatek + brzeg};
    return na_miejscu(potwierdz_kandydata(czesc(a, tu), czesc(b, tu), 0));
  };
  ZakresProbek zgodne = wspolne;
  if (!pasuje(ku - brzeg))
    if (const auto ile = przerwa(czesc(a, {od, {a.ramek()}}), czesc(b, wspolne)))
      zgodne.koniec = od + *ile;
  if (!pasuje(od))
    if (const auto ile = przerwa(wstecz(czesc(a, {{0}, ku})), wstecz(czesc(b, wspolne))))
      zgodne.poczatek = ku - *ile;
  if (zgodne == wspolne) return std::nullopt;
  return Zasieg{double(zgodne.poczatek.nr) / hz, double(zgodne.koniec.nr) / hz};
}

}  // namespace muravel
