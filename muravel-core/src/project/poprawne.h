// What the values of stored records may be. Everybody counts with them unasked: with others the
// editor would never be done, or an export fill the disk.
#pragma once
#include "project/rekordy.h"

namespace muravel {

// Leaves out what can't be played. Whether there was any.
bool popraw(Montaz& montaz);

// Leaves out what points nowhere. BladJson when nobody can count with the rest.
void popraw(AnalysisResult& analiza);

}  // namespace muravel
