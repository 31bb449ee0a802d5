#include "muravel-ffi/src/bridge/tablica.h"

#include "wszystkie_api.h"  // every header of api/, gathered by the build

namespace muravel {
namespace {

// Two functions of the same number don't compile.
const Wejscie* wejscie_numer(std::int32_t numer) {
  switch (numer) {
#define FUNKCJA(numer_, nazwa, ...) \
  case numer_:                      \
    return &wejscie<funkcje::nazwa, &api::nazwa>;
#include "bridge/funkcje.def"
#undef FUNKCJA
  }
  return nullptr;
}

}  // namespace

const Wejscie* znajdz_wejscie(std::int32_t numer, TrybWywolania tryb) {
  const Wejscie* znalezione = wejscie_numer(numer);
  const auto od_razu = [](TrybWywolania t) { return t == TrybWywolania::synchroniczna; };
  return znalezione && od_razu(znalezione->tryb) == od_razu(tryb) ? znalezione : nullptr;
}

}  // namespace muravel
