// What is spoken with some words: not their own times but whole runs of speech with natural pauses,
// as an uncut recording sounds.
#pragma once
#include "interface/model/nagranie.h"
#include "interface/model/otoczenie.h"

namespace muravel::interfejs {

// At least enough of each word for it to count as kept. The ranges may overlap.
std::vector<ZakresProbek> mowaSlow(const Nagranie& nagranie, const Otoczenie& otoczenie,
                                   int pierwsze, int ostatnie);

}  // namespace muravel::interfejs
