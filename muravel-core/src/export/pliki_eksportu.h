// The files that an export makes.
#pragma once
#include "export/os_eksportu.h"
#include "project/rekordy.h"

#include <filesystem>
#include <span>
#include <vector>

namespace muravel {

struct PlikEksportu {
  std::filesystem::path cel;
  std::vector<ElementOsi> klipy;
  std::vector<Seg> segmenty;  // the same as a sound
};

// One file at `cel`, or one for every clip beside it: "{cel}_{clip}", numbered when clips share a
// name. None when there is nothing to export.
std::vector<PlikEksportu> pliki_eksportu(const OsEksportu& os, std::span<const Seg> segmenty,
                                         const Projekt& projekt, const std::filesystem::path& cel,
                                         Pliki pliki);

// Throws when a file can't take its place, or when it is one of the recordings, whatever it's
// called here.
void sprawdz_cele(std::span<const PlikEksportu> pliki,
                  std::span<const std::filesystem::path> nagrania);

// Deletes what earlier exports left there half done when their process was killed.
void usun_porzucone(std::span<const PlikEksportu> pliki);

}  // namespace muravel
