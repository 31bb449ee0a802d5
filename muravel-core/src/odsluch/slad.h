#pragma once
#include <string_view>

namespace muravel {

// A line for whoever looks into playback, with the time since the first one. It goes to the file
// that MURAVEL_DEBUG_SILNIK names; without that, nowhere.
void zapisz_slad_silnika(std::string_view tekst) noexcept;

}  // namespace muravel
