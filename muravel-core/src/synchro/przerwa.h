// Recordings that were paused: their place on the timeline holds only up to there, or from there
// on.
#pragma once
#include <optional>

#include "audio/dzwiek.h"
#include "synchro/mapa_czasu.h"

namespace muravel {

// Two sounds of one shoot (16 kHz) on one timeline, of which both recorded `wspolne`. Gives the
// seconds of the timeline in which they fit, when the rest of them fits elsewhere.
std::optional<Zasieg> zgodne_do_przerwy(ZrodloDzwieku& a, ZrodloDzwieku& b,
                                        const ZakresProbek& wspolne);

}  // namespace muravel
