// The computer in three values, for problem reports.
#pragma once
#include "platforma/komputer.h"
#include "wspolne/rekordy.h"

namespace muravel {

OpisKomputera opis_komputera(const FaktySystemu& fakty = fakty_systemu());

}  // namespace muravel
