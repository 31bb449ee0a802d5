// Which body answers which number.
#pragma once
#include "muravel-ffi/src/bridge/wywolanie.h"

namespace muravel {

// Nothing when no function has the number, or when it isn't called that way.
const Wejscie* znajdz_wejscie(std::int32_t numer, TrybWywolania tryb);

}  // namespace muravel
