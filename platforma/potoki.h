#pragma once

namespace muravel {

// From now on writing into a pipe that nobody reads any more fails, as other writes do. Without it
// the system ends the process.
void przetrwaj_zerwane_potoki();

}  // namespace muravel
