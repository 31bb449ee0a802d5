// A list that is never changed after it was made, so that copies share it: an analysis of hours
// crosses the bridge and walks through the interface without being copied again.
#pragma once
#include <algorithm>
#include <memory>
#include <span>
#include <vector>

#include "wspolne/pola.h"

namespace muravel {

template <class T>
class WspolnaLista {
 public:
  using value_type = T;

  WspolnaLista() = default;
  WspolnaLista(std::vector<T> lista) {
    auto calosc = std::make_shared<const std::vector<T>>(std::move(lista));
    *this = {calosc, *calosc};
  }
  WspolnaLista(std::initializer_list<T> lista) : WspolnaLista(std::vector<T>(lista)) {}
  // Elements inside something that others share too, such as a project's cached analysis.
  WspolnaLista(std::shared_ptr<const void> wlasciciel, std::span<const T> elementy)
      : poczatek_(std::move(wlasciciel), elementy.data()), ile_(elementy.size()) {}

  const T* data() const { return poczatek_.get(); }
  std::size_t size() const { return ile_; }
  bool empty() const { return ile_ == 0; }
  const T* begin() const { return data(); }
  const T* end() const { return data() + ile_; }
  const T& operator[](std::size_t i) const { return data()[i]; }

  friend bool operator==(const WspolnaLista& a, const WspolnaLista& b) {
    return a.ile_ == b.ile_ && (a.data() == b.data() || std::equal(a.begin(), a.end(), b.begin()));
  }

 private:
  std::shared_ptr<const T> poczatek_;
  std::size_t ile_ = 0;
};

template <class T>
inline constexpr bool jest_lista<WspolnaLista<T>> = true;

}  // namespace muravel
