#pragma once

namespace muravel {

// What debuggers and lists of processes call the thread that asks; 15 characters at most.
void nazwij_watek(const char* nazwa);

// The thread that asks, and those that it starts from now on, give way to all others.
void ustap_innym();

// From now on an exit of the process ends it at once if the function says that threads still work:
// the destructors of the libraries that they use would run under their feet.
void nie_sprzataj_przy_wyjsciu(bool (*gdy_pracuja)());

// The thread that asks runs before others, as far as the system lets it.
void przyspiesz_watek();

}  // namespace muravel
