// The standard streams of the process.
#pragma once
#include <optional>

namespace muravel {

// From now on writing into a pipe that nobody reads any more fails, as other writes do. Without it
// the system ends the process.
void przetrwaj_zerwane_potoki();

// Sets the standard output aside for its caller: the handle leads where it led until now, and
// whatever any library prints from here on comes out as errors do. Nothing when the process was
// started without a standard output.
std::optional<int> odloz_standardowe_wyjscie();

}  // namespace muravel
