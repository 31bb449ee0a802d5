#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "audio/dzwiek.h"

namespace muravel {

// The sound at 16000 Hz, which recognisers and models hear: without delay, the length rounded up.
std::vector<float> do_16k(std::span<const float> probki, std::uint32_t czestotliwosc);
// The same of the mean of all channels. Hours of them never stand in memory.
std::vector<float> do_16k(ZrodloDzwieku& dzwiek);

}  // namespace muravel
