// What comes back when removed speech is restored: not the words' own times but whole runs of
// speech with natural pauses, as an uncut recording sounds.
#pragma once
#include "interface/model/nagranie.h"
#include "interface/model/otoczenie.h"

namespace muravel::interfejs {

enum class SposobPrzywracania { slowo, fraza };

// The ranges to restore for a removed one; at least that one.
std::vector<ZakresProbek> modelowoPociete(const Nagranie& nagranie, const Otoczenie& otoczenie,
                                          ZakresProbek zakres, SposobPrzywracania jak);

}  // namespace muravel::interfejs
