// The clock of stored times.
#pragma once

namespace muravel {

// Seconds since 2001-01-01 00:00 UTC.
double teraz_od_2001();

}  // namespace muravel
