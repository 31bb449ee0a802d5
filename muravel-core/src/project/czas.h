// The clock of stored times.
#pragma once

namespace muravel {

inline constexpr double od_1970_do_2001 = 978307200;  // seconds

// Seconds since 2001-01-01 00:00 UTC.
double teraz_od_2001();

}  // namespace muravel
