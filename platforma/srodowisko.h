#pragma once

namespace muravel {

// Whether scripts drive the program: then several may run side by side, and none talks to other
// programs. Any variable whose name begins with MURAVEL_ tells so, except for the few that users
// set.
bool przebieg_probny(const char* const* srodowisko);
bool przebieg_probny();  // of this process, as it was started

// Adds "NAME=value", which has to stay, for a library that reads its choices there. It wins over an
// older value. Unlike setenv it may run while other threads read the environment.
void dodaj_do_srodowiska(const char* wpis);

}  // namespace muravel
