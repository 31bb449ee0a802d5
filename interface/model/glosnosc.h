// How loud the recording is in places, from the peaks that its waveform is drawn from.
#pragma once
#include <span>

#include "interface/model/lista_fragmentow.h"
#include "interface/model/nagranie.h"

namespace muravel::interfejs {

// The loudness that nine tenths of all peaks stay below; full scale is 1. Silent peaks don't count.
double p90Szczytow(std::span<const std::int8_t> lo, std::span<const std::int8_t> hi);

class Glosnosc {
 public:
  explicit Glosnosc(const Nagranie& nagranie) : nagranie_(nagranie) {}

  // Of a piece, in decibels above the recording's p90Szczytow. Nothing for inserted silence and for
  // pieces shorter than 0.08 s.
  std::optional<double> wzglednyPoziom(const Seg& seg) const;

  // Steady sound at an edge of a piece, a hum or music: the loudness of speech varies.
  bool czyJednostajny(const Seg& seg, Strona strona) const;

 private:
  double poziomOdniesienia() const;

  const Nagranie& nagranie_;
  mutable std::optional<double> poziomOdniesienia_;  // reading all peaks of 3 hours takes 2 ms
};

}  // namespace muravel::interfejs
