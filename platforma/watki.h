#pragma once

namespace muravel {

// What debuggers and lists of processes call the thread that asks; 15 characters at most.
void nazwij_watek(const char* nazwa);

// The thread that asks, and those that it starts from now on, give way to all others.
void ustap_innym();

// The thread that asks runs before others, as far as the system lets it.
void przyspiesz_watek();

}  // namespace muravel
