// The traces that edits through the transcript leave in the edit: whoever changes the same words
// back gets the pieces that were there, to the sample, whatever was edited elsewhere since.
#pragma once
#include "interface/model/wspolna.h"
#include "wspolne/pozycje.h"
#include "wspolne/rekordy.h"

namespace muravel::interfejs {

struct StanMontazu;

struct Slad {
  int pierwsze = 0, ostatnie = -1;  // the words that were changed; or none,
  ZakresProbek czas = {};           // but exactly this range
  // The pieces there, before and after. The start of the first and the end of the last one don't
  // belong to it: they are the same in both, and may be elsewhere by now.
  std::vector<Seg> bylo, jest;
  std::vector<std::int64_t> reczne, przeniesione;  // samples whose marks it changed
};
struct Slady {
  std::vector<Wspolna<Slad>> lista;  // the newest last
  // Two edits are the same, whatever led there.
  friend bool operator==(const Slady&, const Slady&) { return true; }
};

// What leads from one state to the other. Words and range are the caller's to fill in.
Slad roznica(const StanMontazu& przed, const StanMontazu& po);

// Takes a change back, if those around it are still as they were, or wherever they end by now.
// False: the pieces there are others, and nothing has happened.
enum class Okolica { ta_sama, dowolna };
bool cofnij(StanMontazu& stan, const Slad& slad, Okolica okolica);

}  // namespace muravel::interfejs
