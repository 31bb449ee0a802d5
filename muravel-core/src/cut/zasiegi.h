#pragma once
#include <span>

#include "wspolne/rekordy.h"

namespace muravel {

// Where each word is heard: its recognised time without the silences that it reaches into. One
// range per word, in order, never overlapping.
std::vector<Zasieg> zasiegi(std::span<const Word> slowa, std::span<const Silence> cisze);

}  // namespace muravel
