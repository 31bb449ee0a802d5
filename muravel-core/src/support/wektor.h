// Several numbers that the processor works on at once. Compilers disagree on which loops over
// arrays they turn into such work, so the hottest ones say it.
#pragma once
#include <array>
#include <cstddef>
#include <cstring>

namespace muravel {

template <class T, std::size_t ile>
using Wektor [[gnu::vector_size(ile * sizeof(T))]] = T;
// The first numbers that lie somewhere: wektor<8>(&liczby[i]).liczby
template <class T, std::size_t ile>
struct [[gnu::packed, gnu::may_alias]] WektorZPamieci {
  Wektor<T, ile> liczby;
};
template <std::size_t ile, class T>
const WektorZPamieci<T, ile>& wektor(const T* gdzie) {
  return *reinterpret_cast<const WektorZPamieci<T, ile>*>(gdzie);
}

// Halves are added up until one number is left: always in the same order.
template <class T, class W>
T suma_wektora(const W& wektor) {
  std::array<T, sizeof(W) / sizeof(T)> sumy;
  std::memcpy(sumy.data(), &wektor, sizeof wektor);
  for (std::size_t polowa = sumy.size() / 2; polowa > 0; polowa /= 2)
    for (std::size_t i = 0; i < polowa; ++i) sumy[i] += sumy[i + polowa];
  return sumy[0];
}

}  // namespace muravel
