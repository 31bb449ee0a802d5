// Recordings that were paused: their place on the timeline holds only up to there, or from there
// on.
#pragma once
#include <optional>
#include <vector>

#include "wspolne/rekordy.h"

namespace muravel {

// Two sounds of one shoot (16 kHz) as they lie on one timeline, beginning together. Gives the
// seconds in which they fit, when the rest of them fits elsewhere.
std::optional<Zasieg> zgodne_do_przerwy(std::vector<float> a, std::vector<float> b);

}  // namespace muravel
