// The desktop's trash, as freedesktop.org lays it down: from there its user can have things back.
#pragma once
#include <filesystem>

namespace muravel {

// Moves a file or folder there, on its own drive and in one step. False: that drive has no trash. A
// BladSystemu: it has one, which can't take this now. Both leave everything as it was.
bool do_kosza(const std::filesystem::path& co);

}  // namespace muravel
