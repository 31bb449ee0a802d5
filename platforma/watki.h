#pragma once

namespace muravel {

// What debuggers and lists of processes call the thread that asks; 15 characters at most.
void nazwij_watek(const char* nazwa);

}  // namespace muravel
