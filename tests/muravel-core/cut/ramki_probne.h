// Probabilities of a made-up recording: runs of frames with the same one.
#pragma once
#include <utility>
#include <vector>

namespace muravel {

inline std::vector<float> ramki(std::initializer_list<std::pair<float, int>> biegi) {
  std::vector<float> wynik;
  for (const auto& [prob, ile] : biegi) wynik.insert(wynik.end(), ile, prob);
  return wynik;
}

}  // namespace muravel
