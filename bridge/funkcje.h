// The functions of the bridge as types: funkcje::eksport knows its number, its name, its mode and
// its signature. The table itself is bridge/funkcje.def.
#pragma once
#include <tuple>

#include "bridge/rekordy.h"

namespace muravel {

// An asynchronous function's way to report while it runs. The core defines it; on the interface's
// side the call returns what comes out of it.
template <class T>
class Strumien;

enum class TrybWywolania {
  asynchroniczna,
  kolejna,  // asynchronous; calls about the same project run one by one in the order they were made
  synchroniczna,
};

template <class S>
struct Sygnatura;
template <class W, class... A>
struct Sygnatura<W(A...)> {
  using Wynik = W;
  using Argumenty = std::tuple<A...>;
  using Cialo = W (*)(A...);
};

namespace funkcje {
#define FUNKCJA(numer_, nazwa_, nazwa_interfejsu_, tryb_, ...) \
  struct nazwa_ : Sygnatura<__VA_ARGS__> {                     \
    static constexpr std::int32_t numer = numer_;              \
    static constexpr std::string_view nazwa = #nazwa_;         \
    static constexpr TrybWywolania tryb = TrybWywolania::tryb_;                  \
  };
#include "bridge/funkcje.def"
#undef FUNKCJA
}  // namespace funkcje

// Changes whenever the table or a record that crosses does: a core and an interface with different
// values must not talk to each other.
std::int32_t skrot_tresci();

}  // namespace muravel
