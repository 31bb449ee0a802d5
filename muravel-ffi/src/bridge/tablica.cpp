#include "muravel-ffi/src/bridge/tablica.h"

#include <array>

#include "wszystkie_api.h"  // every header of api/, gathered by the build

namespace muravel {
namespace {

struct BezCiala {};

template <class F>
constexpr typename F::Cialo cialo(typename F::Cialo cialo) {
  return cialo;
}
template <class F>
constexpr std::nullptr_t cialo(BezCiala) {
  return nullptr;
}

}  // namespace

// api::NAME below finds the body that a header of api/ declares. Without one it finds the name
// here.
namespace bez_ciala {
#define FUNKCJA(numer, nazwa, ...) constexpr BezCiala nazwa;
#include "bridge/funkcje.def"
#undef FUNKCJA
}  // namespace bez_ciala
namespace api {
using namespace bez_ciala;
}

namespace {

constexpr int najwiekszy_numer = 106;

constexpr auto tablica = [] {
  std::array<Wejscie, najwiekszy_numer + 1> tablica;
#define FUNKCJA(numer, nazwa, ...) \
  tablica[numer] = wejscie<funkcje::nazwa, cialo<funkcje::nazwa>(api::nazwa)>;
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
