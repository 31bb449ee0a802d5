#pragma once
#include <cstddef>
#include <optional>
#include <span>

#include "features/widmo.h"

namespace muravel {

inline constexpr std::size_t pasm_mel = 80;

// Writes the logarithmic energies of 80 bands into the first columns of `wiersze`, which are as
// long as `kolumn` says: the rows of the frames from `od` on, as far as both last. Each band is
// told less its mean and over its deviation in the `okno` frames around: 3 seconds unless given.
void log_mel(const Ramki& ramki, std::size_t od, std::span<float> wiersze, std::size_t kolumn,
             std::optional<std::size_t> okno = {});

// Sums go on from frame to frame within pieces of so many. Rows are the same to the bit however a
// recording is divided when each `od` is a multiple of this.
std::size_t kawalek_log_mel(std::size_t hop);

}  // namespace muravel
