// Recordings that were moved: the user shows one of a project, the others are found beside it.
#pragma once
#include <cstdint>
#include <filesystem>

#include "project/rekordy.h"

namespace muravel {

// Takes the file for the recording that it is, by its name and length, and looks from there for all
// others that are away: where they lay beside it, or right in its folder. `czestotliwosc` is the
// analysis's. False: it's another recording, and nothing has changed. Throws when the file can't
// be read.
bool odnajdz_nagrania(Projekt& projekt, std::uint64_t czestotliwosc,
                      const std::filesystem::path& plik);

}  // namespace muravel
