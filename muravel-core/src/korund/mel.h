// What the Whisper-style encoder hears of a sound: the energies of 128 bands, 100 times a second.
#pragma once
#include <filesystem>
#include <span>
#include <vector>

#include "features/widmo.h"

namespace muravel {

inline constexpr std::size_t ramek_mel = 3000, pasm_whispera = 128;  // of one window: 30 s

// The bands of a package. Failures name the file.
std::vector<Pasmo> wczytaj_filtry_melowe(const std::filesystem::path& plik);

// Writes one window, frame after frame. The sound is mono at 16 kHz; silence follows when it's
// shorter than the window, and what is longer isn't heard.
void log_mel_whispera(std::span<const float> probki, std::span<const Pasmo> filtry,
                      std::span<float> wynik);

}  // namespace muravel
