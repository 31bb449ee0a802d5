// The user's own folders.
#pragma once
#include <filesystem>

namespace muravel {

// For what must last: APPDATA, else the user's data folder.
std::filesystem::path folder_danych();
// For what can be made again: LOCALAPPDATA, else the user's cache folder.
std::filesystem::path folder_podreczny();

// Where the running program lies; empty when the system doesn't say.
std::filesystem::path folder_programu();

}  // namespace muravel
