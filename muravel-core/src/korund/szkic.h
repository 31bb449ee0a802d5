#pragma once
#include <span>

namespace muravel {

// What the first cut made of a word or a sentence: the means of the cut model's two opinions on
// its frames.
struct Szkic {
  float s = 0, p = 0;
};

inline Szkic srednia(std::span<const Szkic> szkice) {
  if (szkice.empty()) return {};
  double s = 0, p = 0;
  for (const Szkic& szkic : szkice) {
    s += szkic.s;
    p += szkic.p;
  }
  return {float(s / double(szkice.size())), float(p / double(szkice.size()))};
}

}  // namespace muravel
