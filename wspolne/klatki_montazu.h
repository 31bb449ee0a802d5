// The frame rate of films that don't keep one, and of the edits that were cut on their frames.
#pragma once
#include <cstdint>
#include <optional>
#include <span>

#include "wspolne/rekordy.h"

namespace muravel {

// Phones, captures and calls take pictures as they come: the next usual rate above the average
// loses none that moved.
double zwykle_klatki(double srednio);

// The rate on whose frames every edge of the edit lies. Earlier versions counted such a film at its
// rounded average, and their edits stay there. Else `filmu`; without it, the film is away, 0.
double klatki_montazu(std::span<const Seg> segmenty, std::uint64_t czestotliwosc,
                      std::int64_t dlugosc, std::optional<double> filmu);

}  // namespace muravel
