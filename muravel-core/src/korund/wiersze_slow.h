// What Prelan is told of single words: how each was heard, where it lies in its sentence, and
// whether it is said again nearby.
#pragma once
#include "korund/zdania.h"

namespace muravel {

// The words that belong to a sentence, in order.
struct WierszeSlow {
  std::vector<std::size_t> slowa;   // which words of the transcript
  std::vector<std::size_t> zdanie;  // of each of them
  Macierz<float> cechy;             // a row of 116 for each
};

// `dalekie` is from how many seconds on another sentence counts as far.
WierszeSlow wiersze_slow_prelana(const TranskrypcjaKorunda& transkrypcja,
                                 const ZdaniaTarnika& zdania, float dalekie);

}  // namespace muravel
