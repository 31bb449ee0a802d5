// Decoded sound: full scale is ±1, every channel its own vector of the same length.
#pragma once
#include <cstdint>
#include <vector>

namespace muravel {

using Kanaly = std::vector<std::vector<float>>;

struct Dzwiek {
  Kanaly kanaly;
  std::uint32_t czestotliwosc = 0;  // samples per second

  std::size_t ramek() const { return kanaly.empty() ? 0 : kanaly.front().size(); }
};

}  // namespace muravel
