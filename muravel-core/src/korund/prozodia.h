// How words were spoken: pitch and its course, loudness, length, and how both jump from one word or
// sentence to the next.
#pragma once
#include <array>
#include <cstddef>
#include <span>
#include <vector>

namespace muravel {

struct SlowoProzodii {
  float start, koniec;  // seconds
  std::size_t zdanie;   // words with the same number belong together
  float liter;
};

using WierszProzodii = std::array<float, 17>;

// A row for each word; every number lies between -6 and 6. The sound is mono at 16 kHz.
std::vector<WierszProzodii> cechy_prozodii(std::span<const float> probki,
                                           std::span<const SlowoProzodii> slowa);

}  // namespace muravel
