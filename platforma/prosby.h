#pragma once

namespace muravel {

// A handle that can be read from as soon as the system asks the process to end: the user logs out,
// the computer shuts down, somebody presses Ctrl+C. A second request of the same kind ends it at
// once.
int prosba_o_koniec();

}  // namespace muravel
