// Recordings that were moved: the user shows one of a project, the others are found beside it.
#pragma once
#include <filesystem>

#include "project/rekordy.h"

namespace muravel {

// Finds out which recording of the project the file is, and looks from there for all others that
// are away: where they lay beside it, or right in its folder. Name and length tell; where they fit
// several recordings, or nobody knows the length, it is what the analysis heard. False: it's none
// of them, and nothing has changed. Throws when the file can't be read.
bool odnajdz_nagrania(Projekt& projekt, const AnalysisResult& analiza,
                      const std::filesystem::path& plik);

}  // namespace muravel
