// What the cut model knows of every frame of a recording.
#pragma once
#include <cstdint>
#include <span>

#include "project/rekordy.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {

// Columns of the matrix, in order; those that the caller adds come last.
namespace kolumny_cech {
inline constexpr std::size_t widmo = 0;      // 80: log-mel spectrum
inline constexpr std::size_t glos = 80;      // 9: voicing, flatness, energies, pitch
inline constexpr std::size_t kontekst = 89;  // 12: place among words, utterances and takes
inline constexpr std::size_t dodatkowe = 101;
}  // namespace kolumny_cech

// What the second pitch column holds: the pitch itself, or its distance from the speaker's mean.
enum class WysokoscGlosu { bezwzgledna, wzgledna };

// A row for every frame of `hop` samples. The sound is mono at 16 kHz; words and utterances are in
// time order; the groups hold indices into the utterances. `dodatkowe` brings further columns, at
// least as many rows as there are frames.
Macierz<float> cechy_akustyczne(std::size_t hop, std::span<const float> probki,
                                std::span<const Word> slowa, std::span<const Utterance> wypowiedzi,
                                std::span<const std::vector<std::uint64_t>> grupy_ujec,
                                WysokoscGlosu druga_wysokosc,
                                const Macierz<float>* dodatkowe = nullptr,
                                const PostepPracy& postep = {});

}  // namespace muravel
