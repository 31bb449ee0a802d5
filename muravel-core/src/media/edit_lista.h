// Where playback of an MP4 or QuickTime file begins inside its video track.
#pragma once
#include <filesystem>

namespace muravel {

// Seconds of video before the point at which the edit list starts; 0 without such a list.
double przesuniecie_edit_listy(const std::filesystem::path& plik);

}  // namespace muravel
