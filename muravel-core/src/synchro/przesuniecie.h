// How far one recording is shifted against another, and how fast their clocks drift apart.
#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <string>

#include "synchro/koperta.h"

namespace muravel {

// What is heard at the time t of recording A is heard at t + przesuniecie + dryf_ppm·1e-6·t of B.
struct Potwierdzenie {
  std::string opis_bledu;                 // why there is no result; a diagnostic text
  double przesuniecie = 0;                // seconds
  double dryf_ppm = 0;                    // 0 when too little of the recordings overlaps to tell
  std::uint64_t zgodnych = 0, okien = 0;  // windows that agree, of those that could be measured
  double ostatnie = 0;                    // the time of A at which the last of them agrees

  bool ok() const { return opis_bledu.empty(); }
  // Nobody has to look for a better one.
  bool pewne() const { return ok() && double(zgodnych) >= std::max(0.6 * double(okien), 3.0); }
};

Potwierdzenie szukaj_przesuniecia(const KopertaAtakow& a, const KopertaAtakow& b);

// Measures the shift at up to twelve places of the sounds (16 kHz), close to the proposed one, and
// fits a line through the places that agree.
Potwierdzenie potwierdz_kandydata(std::span<const float> a, std::span<const float> b,
                                  double przesuniecie);

}  // namespace muravel
