#pragma once
#include <limits>
#include <span>

#include "wspolne/rekordy.h"

namespace muravel {

// Where each word is heard: its recognised time without the silences that it reaches into. One
// range per word, in order, never overlapping. No word is moved past the end of the recording.
std::vector<Zasieg> zasiegi(std::span<const Word> slowa, std::span<const Silence> cisze,
                            double koniec = std::numeric_limits<double>::infinity());

}  // namespace muravel
