// Watching how much memory the heavy work takes.
#pragma once
#include <string_view>

namespace muravel {

// Writes the memory in use and its peak to standard error when MURAVEL_PAMIEC is set.
void raport_pamieci(std::string_view etap);

}  // namespace muravel
