// The computer in three values, for problem reports.
#pragma once
#include "wspolne/rekordy.h"

namespace muravel {

OpisKomputera opis_komputera();  // never fails

}  // namespace muravel
