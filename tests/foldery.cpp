/*
 * Defines the paths that tests read from, out of macros that must be set when this source is
 * compiled.
 */
#include "foldery.h"

namespace muravel {

const std::filesystem::path modele_probne = MURAVEL_MODELE_PROBNE;
const std::filesystem::path folder_programu = MURAVEL_FOLDER;
const std::filesystem::path modul_probny = MURAVEL_MODUL_PROBNY;
const std::filesystem::path odniesienia = MURAVEL_ODNIESIENIA;

}  // namespace muravel
