// Positions in a recording, counted on different axes: a sample never passes for a frame of the
// analysis. The difference of two positions is a plain count.
#pragma once
#include <algorithm>
#include <compare>
#include <cstdint>
#include <vector>

namespace muravel {

template <class Os>
struct Pozycja {
  std::int64_t nr = 0;

  friend auto operator<=>(Pozycja, Pozycja) = default;
  friend Pozycja operator+(Pozycja p, std::int64_t ile) { return {p.nr + ile}; }
  friend Pozycja operator-(Pozycja p, std::int64_t ile) { return {p.nr - ile}; }
  friend std::int64_t operator-(Pozycja a, Pozycja b) { return a.nr - b.nr; }
};

// [poczatek, koniec); a range whose end isn't after its start is empty.
template <class Os>
struct Zakres {
  Pozycja<Os> poczatek, koniec;

  std::int64_t dlugosc() const { return std::max<std::int64_t>(koniec - poczatek, 0); }
  bool pusty() const { return koniec <= poczatek; }
  friend auto operator<=>(const Zakres&, const Zakres&) = default;
};

using Probka = Pozycja<struct OsProbek>;  // at the recording's own rate
using Ramka = Pozycja<struct OsRamek>;    // of the cut model
using ZakresProbek = Zakres<OsProbek>;
using ZakresRamek = Zakres<OsRamek>;

// The same samples as ordered ranges with something between every two: overlapping and touching
// ones become one, empty ones go.
std::vector<ZakresProbek> scalone(std::vector<ZakresProbek> zakresy);

}  // namespace muravel
