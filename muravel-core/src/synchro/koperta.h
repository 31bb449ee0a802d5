// What is left of a recording to line it up with others: where its sound suddenly grows.
#pragma once
#include <vector>

#include "support/liczenie.h"

namespace muravel {

// Syllables, claps, doors: they stay where they are whatever the microphone, its level or its
// colour.
struct KopertaAtakow {
  static constexpr std::size_t pasm = 40;  // from 120 to 6000 Hz
  static constexpr std::size_t ramek_na_sekunde = 100;

  std::vector<float> dzwiek;  // at 16 kHz
  Macierz<float> pasma;       // a row for each band, a value for each frame: how much it grew

  double trwanie() const { return double(dzwiek.size()) / 16000; }  // seconds
};

KopertaAtakow koperta_atakow(std::vector<float> dzwiek);  // at 16 kHz

}  // namespace muravel
