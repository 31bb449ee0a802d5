// Small copies of films that are slow to look through. They lie in the work folder, open at once
// and have four keyframes a second. Failures are a Blad.
#pragma once
#include <filesystem>
#include <functional>
#include <optional>

#include "project/rekordy.h"

namespace muravel {

// About how many pixels are decoded to show any moment of a film; 0 without a picture.
double koszt_skoku_pliku(const std::filesystem::path& film);

// The copy that the project's film has already.
std::optional<std::filesystem::path> gotowy_podglad_zastepczy(const Projekt& projekt);

// Makes it when that is worth the time; nothing when it isn't. A later call ends one that is still
// at work. `postep` is told the share that is done.
std::optional<std::filesystem::path> zrob_podglad_zastepczy(
    const Projekt& projekt, const std::function<void(double)>& postep);

void przerwij_podglad_zastepczy();
void wstrzymaj_podglad_zastepczy(bool wstrzymany);

}  // namespace muravel
