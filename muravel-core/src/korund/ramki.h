// The frames of 10 ms that the Korund models judge.
#pragma once
#include <algorithm>
#include <concepts>
#include <cstdint>
#include <span>

#include "wspolne/liczby.h"

namespace muravel {

struct RamkiSlowa {
  std::size_t od, ku;  // never od > ku

  bool puste() const { return od == ku; }
  template <class T>
  std::span<T> wycinek(std::span<T> ramki) const {
    return ramki.subspan(od, ku - od);
  }
};

// The frames from one to another, both included, as far as the recording has them.
inline RamkiSlowa ramki_od_do(std::int64_t pierwsza, std::int64_t ostatnia,
                              std::size_t wszystkich) {
  const auto ile = std::int64_t(wszystkich);
  const std::int64_t od = std::clamp<std::int64_t>(pierwsza, 0, ile);
  return {std::size_t(od), std::size_t(std::max(od, std::min(ostatnia, ile - 1) + 1))};
}

// The frames that a stretch of time (seconds) touches, in a recording of so many. The models
// learned from edges in the precision of the arguments: in the other one an edge may lie a frame
// apart.
template <std::floating_point F>
RamkiSlowa ramki_10_ms(F start, F koniec, std::size_t wszystkich) {
  const auto ramka = [](F czas) { return nasycona<std::int64_t>(czas / F(0.01)); };
  return ramki_od_do(ramka(start), ramka(koniec), wszystkich);
}

}  // namespace muravel
