// Which body answers which number.
#pragma once
#include "muravel-ffi/src/bridge/wywolanie.h"

namespace muravel {

// Nothing when no function of that mode has the number.
const Wejscie* znajdz_wejscie(std::int32_t numer, Tryb tryb);

}  // namespace muravel
