#include "muravel-ffi/src/bridge/tablica.h"

#include <array>

#include "wszystkie_api.h"  // every header of api/, gathered by the build

namespace muravel {
namespace {

constexpr int najwiekszy_numer = 106;

constexpr auto tablica = [] {
  std::array<Wejscie, najwiekszy_numer + 1> tablica;
#define FUNKCJA(numer, nazwa, ...) tablica[numer] = wejscie<funkcje::nazwa, &api::nazwa>;
#include "bridge/funkcje.def"
#undef FUNKCJA
  return tablica;
}();

}  // namespace

const Wejscie* znajdz_wejscie(std::int32_t numer, Tryb tryb) {
  if (numer < 0 || numer > najwiekszy_numer) return nullptr;
  const Wejscie& wejscie = tablica[numer];
  const auto od_razu = [](Tryb t) { return t == Tryb::synchroniczna; };
  return wejscie.przygotuj && od_razu(wejscie.tryb) == od_razu(tryb) ? &wejscie : nullptr;
}

}  // namespace muravel
