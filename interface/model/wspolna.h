// Values that the states of an edit share.
#pragma once
#include <cstdint>
#include <memory>
#include <utility>

namespace muravel::interfejs {

// A number that nothing else in this process has got: what was made for one version is still right
// while the version is the same. (Addresses come back after they were freed.)
std::uint64_t nowaWersja();

// A value that its copies share until one of them changes.
template <class T>
class Wspolna {
 public:
  Wspolna(T wartosc = {})
      : wartosc_(std::make_shared<const T>(std::move(wartosc))), wersja_(nowaWersja()) {}

  const T& operator*() const { return *wartosc_; }
  const T* operator->() const { return wartosc_.get(); }
  std::uint64_t wersja() const { return wersja_; }

  // lista.zmien([&](auto& l) { l.push_back(3); });
  template <class F>
  void zmien(F jak) {
    T nowa = *wartosc_;
    jak(nowa);
    *this = std::move(nowa);
  }

  friend bool operator==(const Wspolna& a, const Wspolna& b) {
    return a.wersja_ == b.wersja_ || *a == *b;
  }

 private:
  std::shared_ptr<const T> wartosc_;
  std::uint64_t wersja_;
};

}  // namespace muravel::interfejs
