// A record names its fields once, in order. Its JSON file, its bytes on the bridge and the
// table's content hash all follow from that one list.
//
//   struct Progi {
//     double pewne = 0, dobre = 0, wahanie = 0;
//     static constexpr std::string_view nazwa_rekordu = "Thresholds";
//     static constexpr auto pola() {
//       return std::tuple{Pole{"pewne", &Progi::pewne}, ...};
//     }
//     friend bool operator==(const Progi&, const Progi&) = default;
//   };
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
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

template <class R>
concept Rekord = requires {
  R::pola();
};

// A record that JSON knows as an array of its values, never as an object.
template <class R>
concept Krotka = Rekord<R> && requires {
  R::krotka;
};

template <Rekord R, class F>
constexpr void dla_pol(F&& f) {
  std::apply([&](auto... pole) { (f(pole), ...); }, R::pola());
}

template <Rekord R>
inline constexpr std::size_t liczba_pol = std::tuple_size_v<decltype(R::pola())>;

template <class T>
inline constexpr bool jest_opcja = false;
template <class T>
inline constexpr bool jest_opcja<std::optional<T>> = true;
template <class T>
inline constexpr bool jest_lista = false;
template <class T>
inline constexpr bool jest_lista<std::vector<T>> = true;
template <class T>
inline constexpr bool jest_mapa = false;
template <class K, class T>
inline constexpr bool jest_mapa<std::map<K, T>> = true;

template <class T>
concept Liczba = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

}  // namespace muravel
