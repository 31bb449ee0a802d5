// Compressed sound files. The sound is read as it is written; the file is complete or stays what
// it was. Failures are BladEksportu.
#pragma once
#include "audio/dzwiek.h"
#include "support/przerwanie.h"

#include <filesystem>

namespace muravel {

void eksport_m4a(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const Przerwanie& przerwanie = {});

// Without loss, 24 bits.
void zapisz_flac(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel);

}  // namespace muravel
