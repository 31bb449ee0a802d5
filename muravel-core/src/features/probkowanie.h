#pragma once
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "audio/dzwiek.h"

namespace muravel {

// The sound at 16000 Hz, which recognisers and models hear: without delay, the length rounded up.
// Only the result stands in memory as a whole. `dalej` gives the next samples, none at the end;
// about how many there are is a hint.
std::vector<float> do_16k(std::uint32_t czestotliwosc, std::uint64_t spodziewanych,
                          const std::function<std::span<const float>()>& dalej);
// The same of the mean of all channels.
std::vector<float> do_16k(ZrodloDzwieku& dzwiek);

}  // namespace muravel
