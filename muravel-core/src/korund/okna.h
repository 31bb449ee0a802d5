// How loud a recording is (mono, 16 kHz), and the windows that it's transcribed in.
#pragma once
#include <span>
#include <vector>

namespace muravel {

// A stretch of a recording, in seconds.
struct Odcinek {
  double start = 0, koniec = 0;

  friend bool operator==(const Odcinek&, const Odcinek&) = default;
};

// They follow one another from the beginning to the end, at least one of them. A border lies in a
// pause; only where there is none for too long, the windows between two pauses are equal.
std::vector<Odcinek> okna_transkrypcji(std::span<const float> probki, double najdluzsze);

// Levels of 10 ms each, in dB; what is left at the end doesn't count.
std::vector<double> poziomy_blokow(std::span<const float> probki);

// From which level on a block is as loud as speech in this recording.
double prog_glosnosci(std::span<const float> probki);

}  // namespace muravel
