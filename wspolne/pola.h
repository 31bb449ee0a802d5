// A record names its fields once, in order. Its JSON file, its bytes on the bridge and the
// table's content hash all follow from that one list. A list that misses a field doesn't compile.
//
//   struct Progi {
//     double pewne = 0, dobre = 0, wahanie = 0;
//     static constexpr std::string_view nazwa_rekordu = "Thresholds";  // only if it is stored
//     static constexpr auto pola() {
//       return lista_pol(Pole{"pewne", &Progi::pewne}, ...);
//     }
//     friend bool operator==(const Progi&, const Progi&) = default;
//   };
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace muravel {

// How a stored record treats a key. An std::optional field may always be missing, and is left out
// when it holds nothing.
enum class Obecnosc {
  wymagane,      // the reader rejects a record without it
  domyslne,      // may be missing and then keeps the field's default; always written
  tylko_prawda,  // may be missing; written only when true
};

template <class R, class T>
struct Pole {
  std::string_view klucz;
  T R::*czlon;
  Obecnosc obecnosc = Obecnosc::wymagane;
};
template <class R, class T>
Pole(std::string_view, T R::*, Obecnosc = Obecnosc::wymagane) -> Pole<R, T>;

// All fields of a record, as a function that calls another one with them. A tuple of so many types
// would be slow to compile.
template <class... P>
constexpr auto lista_pol(P... pole) {
  return [=](auto&& f) { return f(pole...); };
}

template <class R>
concept Rekord = requires {
  R::pola();
};

// A record that JSON knows as an array of its values, never as an object.
template <class R>
concept Krotka = Rekord<R> && requires {
  R::krotka;
};

template <Rekord R>
inline constexpr std::size_t liczba_pol = R::pola()([](auto... pole) { return sizeof...(pole); });

// How many members a record has: as many as an initializer takes.
struct Dowolny {
  template <class T>
  operator T() const;
};
template <class R, class... A>
consteval std::size_t liczba_czlonow() {
  if constexpr (requires { R{A()..., Dowolny()}; })
    return liczba_czlonow<R, A..., Dowolny>();
  else
    return sizeof...(A);
}

template <Rekord R, class F>
constexpr void dla_pol(F&& f) {
  static_assert(liczba_pol<R> == liczba_czlonow<R>(), "pola() misses a member");
  R::pola()([&](auto... pole) { (f(pole), ...); });
}

template <class T>
inline constexpr bool jest_opcja = false;
template <class T>
inline constexpr bool jest_opcja<std::optional<T>> = true;
template <class T>
inline constexpr bool jest_lista = false;
template <class T>
inline constexpr bool jest_lista<std::vector<T>> = true;

template <class T>
concept Liczba = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

}  // namespace muravel
