#include "synchro/przerwa.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "synchro/przesuniecie.h"

namespace muravel {
namespace {

constexpr std::size_t hz = 16000;
constexpr std::size_t najmniej = 24 * hz;  // samples that surely say whether they fit

bool na_miejscu(const Potwierdzenie& wynik) {
  return wynik.ok() && std::abs(wynik.przesuniecie) < 0.02;
}

double moc(std::span<const float> dzwiek) { return suma_kwadratow(dzwiek) / double(dzwiek.size()); }

// Where they cease to fit, though what follows fits elsewhere.
std::optional<std::size_t> przerwa(std::span<const float> a, std::span<const float> b) {
  std::size_t zgodne = 0;
  for (std::size_t ile = a.size(); ile >= najmniej;) {
    const Potwierdzenie wynik =
        potwierdz_kandydata(a.subspan(zgodne, ile), b.subspan(zgodne, ile), 0);
    if (na_miejscu(wynik)) {
      zgodne += static_cast<std::size_t>(wynik.ostatnie * hz);
      ile = a.size() - zgodne;
    } else {
      ile /= 2;
    }
  }
  if (zgodne == 0 || a.size() - zgodne < najmniej) return std::nullopt;
  const auto cichnie = [&](std::span<const float> dzwiek) {  // silence is nowhere out of sync
    return moc(dzwiek.subspan(zgodne)) < 0.01 * moc(dzwiek.first(zgodne));
  };
  if (cichnie(a) || cichnie(b)) return std::nullopt;
  const auto reszta = [&](std::span<const float> dzwiek) {
    return koperta_atakow({dzwiek.begin() + static_cast<std::ptrdiff_t>(zgodne), dzwiek.end()});
  };
  const Potwierdzenie dalej = szukaj_przesuniecia(reszta(a), reszta(b));
  return dalej.ok() && !na_miejscu(dalej) ? std::optional(zgodne) : std::nullopt;
}

}  // namespace

std::optional<Zasieg> zgodne_do_przerwy(std::vector<float> a, std::vector<float> b) {
  const std::size_t razem = std::min(a.size(), b.size());
  a.resize(razem);
  b.resize(razem);
  const auto koniec = przerwa(a, b);
  std::ranges::reverse(a);
  std::ranges::reverse(b);
  const auto poczatek = przerwa(a, b);
  if (!poczatek && !koniec) return std::nullopt;
  return Zasieg{double(razem - poczatek.value_or(razem)) / hz, double(koniec.value_or(razem)) / hz};
}

}  // namespace muravel
