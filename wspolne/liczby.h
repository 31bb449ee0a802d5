// Conversions between kinds of numbers, each with its name: a plain cast of a float that doesn't
// fit is undefined, and "round" alone doesn't say where halves go.
#pragma once
#include <algorithm>
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace muravel {

// Toward zero; beyond the range the nearest limit; NaN gives 0.
template <std::integral I, std::floating_point F>
constexpr I nasycona(F x) {
  // 2^digits is exact in every float type, unlike the largest value itself.
  constexpr F gora = static_cast<F>(std::uint64_t{1} << (std::numeric_limits<I>::digits - 1)) * 2;
  if (x != x) return 0;
  if (x >= gora) return std::numeric_limits<I>::max();
  if (x <= static_cast<F>(std::numeric_limits<I>::min())) return std::numeric_limits<I>::min();
  return static_cast<I>(x);
}

template <std::floating_point F>
F polowa_od_zera(F x) {
  // What std::round gives, but many at once: the largest number below a half pushes the rest over.
  constexpr F prawie_pol = F(0.5) - std::numeric_limits<F>::epsilon() / 4;
  return std::trunc(x + std::copysign(prawie_pol, x));
}  // 2.5 -> 3, -2.5 -> -3

// The nearest of the numbers that fit; halves go away from zero.
template <std::integral I = std::int64_t, std::floating_point F>
I najblizsza_calkowita(F x) {
  return nasycona<I>(polowa_od_zera(x));
}

template <std::floating_point F>
F polowa_do_parzystej(F x) {
  return std::nearbyint(x);
}  // 2.5 -> 2; the default rounding mode

// To so many decimal places, as the text with that many digits says.
double zaokraglona(double x, int miejsc);

// The shortest decimal text without an exponent that reads back as the same number: "0.0000001".
std::string dziesietny_tekst(double x);

// The whole text as a decimal number; nothing when it is anything else or doesn't fit.
// It may begin with one "+" or "-".
template <class L>
  requires std::is_arithmetic_v<L>
std::optional<L> liczba_z_tekstu(std::string_view tekst) {
  if (tekst.starts_with('+')) {
    tekst.remove_prefix(1);
    if (tekst.starts_with('-')) return std::nullopt;
  }
  L wynik{};
  const auto [koniec, blad] = std::from_chars(tekst.data(), tekst.data() + tekst.size(), wynik);
  if (blad != std::errc{} || koniec != tekst.data() + tekst.size()) return std::nullopt;
  return wynik;
}

}  // namespace muravel
