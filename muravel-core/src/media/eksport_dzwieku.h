// Compressed sound files. The sound is read as it is written; the file is complete or stays what
// it was. Failures are BladEksportu, and so is a `przerwano` that says true.
#pragma once
#include "audio/dzwiek.h"

#include <filesystem>
#include <functional>

namespace muravel {

void eksport_m4a(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const std::function<bool()>& przerwano = {});

// Without loss, 24 bits.
void zapisz_flac(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const std::function<bool()>& przerwano = {});

}  // namespace muravel
