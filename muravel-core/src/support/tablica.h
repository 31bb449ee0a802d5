// Arithmetic element by element on lists of numbers, several at a time. Costs compile time: for
// implementation files only.
#pragma once
#include <Eigen/Core>
#include <type_traits>

namespace muravel {

// A view of a vector or span; it doesn't own the numbers.
template <class Lista>
auto tablica(Lista&& lista) {
  using Liczba = std::remove_pointer_t<decltype(lista.data())>;
  using Tablica = Eigen::Array<std::remove_const_t<Liczba>, Eigen::Dynamic, 1>;
  using Widok = std::conditional_t<std::is_const_v<Liczba>, const Tablica, Tablica>;
  return Eigen::Map<Widok>(lista.data(), lista.size());
}

}  // namespace muravel
