#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace muravel {

// The sound at 16000 Hz, which recognisers and models hear: without delay, the length rounded up.
std::vector<float> do_16k(std::span<const float> probki, std::uint32_t czestotliwosc);

}  // namespace muravel
