// Chooses what a project is listened to from: where it can, the recording itself.
#pragma once
#include <vector>

#include "odsluch/odtwarzacz.h"
#include "project/biblioteka.h"

namespace muravel {

// With `sciezki` it is their mix. Throws a Blad, also when the sound isn't at the rate of the
// project's analysis.
SluchanyDzwiek dzwiek_do_sluchania(const ZnalezionyProjekt& projekt,
                                   const std::vector<ZrodloMiksu>& sciezki);

}  // namespace muravel
