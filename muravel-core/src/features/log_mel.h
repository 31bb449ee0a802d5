#pragma once
#include <optional>

#include "features/widmo.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {

inline constexpr std::size_t pasm_mel = 80;

// Writes the logarithmic energies of 80 bands into the first columns of `cechy`, a row per frame
// as far as both last. Each band is told less its mean and over its deviation in the `okno` frames
// around: 3 seconds unless given.
void log_mel(const Ramki& ramki, Macierz<float>& cechy, std::optional<std::size_t> okno = {},
             const PostepPracy& postep = {});

}  // namespace muravel
