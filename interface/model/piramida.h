// The peaks of a track, coarser and coarser, so that a waveform can be drawn at any scale.
#pragma once
#include <vector>

#include "bridge/wspolna_lista.h"

namespace muravel::interfejs {

class PiramidaSzczytow {
 public:
  PiramidaSzczytow(WspolnaLista<std::int8_t> minima = {}, WspolnaLista<std::int8_t> maksima = {});

  std::size_t dlugosc() const { return minima_.front().size(); }  // peaks at full detail
  std::size_t poziomow() const { return minima_.size(); }

  // The lowest and the highest of the peaks [od, to), from about 16 values however many they are;
  // up to an eighth of the range on each side may count too. (0, 0) when there are none.
  struct Obwiednia {
    int lo = 0, hi = 0;
    friend bool operator==(const Obwiednia&, const Obwiednia&) = default;
  };
  Obwiednia obwiednia(std::int64_t od, std::int64_t to) const;

 private:
  // By level: each value covers two of the level below. Level 0 shares the analysis's own list.
  std::vector<WspolnaLista<std::int8_t>> minima_, maksima_;
};

}  // namespace muravel::interfejs
