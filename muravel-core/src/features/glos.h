#pragma once
#include "features/cechy.h"
#include "features/widmo.h"

namespace muravel {

inline constexpr std::size_t miar_glosu = 9;

// How the voice sounds in every frame, in nine columns: voicing, spectral flatness, zero crossings,
// the energy of four quarters, and two of pitch, which are 0 where there is no voice.
Macierz<float> cechy_dodatkowe(const Ramki& ramki, WysokoscGlosu druga_wysokosc,
                               const PostepPracy& postep = {});

}  // namespace muravel
