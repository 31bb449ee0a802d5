/*
 * Fills a record recursively with non-default values: an optional or a vector gets one element,
 * and a nested record goes through dla_pol.
 */
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "wspolne/pola.h"

namespace muravel {

// Puts something into every field, however new it is.
struct Wypelniacz {
  // Shared by numbers and strings, so neighbours differ: a fresh filler gives Seg r0 = 1, r1 = 2.
  int numer = 0;

  void operator()(bool& x) { x = true; }
  template <Liczba T>
  void operator()(T& x) {
    x = static_cast<T>(++numer);
  }
  void operator()(std::string& x) { x = std::to_string(++numer); }
  template <class T>
  void operator()(std::optional<T>& x) {
    (*this)(x.emplace());
  }
  template <class T>
  void operator()(std::vector<T>& x) {
    (*this)(x.emplace_back());
  }
  template <class A, class B>
  void operator()(std::pair<A, B>& x) {
    (*this)(x.first), (*this)(x.second);
  }
  template <Rekord R>
  void operator()(R& x) {
    dla_pol<R>([&](auto pole) { (*this)(x.*pole.czlon); });
  }
};

}  // namespace muravel
