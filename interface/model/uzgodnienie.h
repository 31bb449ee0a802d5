// Two who change one project at the same moment: the window and an assistant, or two assistants.
//
// Whoever saves names the edit that it began with. When somebody else has written meanwhile, the
// two edits become one: what only one of them has changed is taken from there.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::interfejs {

struct Uzgodniony {
  MontazDto montaz;
  bool spor = false;  // both have changed the same: there the other one's holds
};

// `znany` is what both began with.
Uzgodniony uzgodnij(MontazDto znany, MontazDto moj, const MontazDto& cudzy);

}  // namespace muravel::interfejs
