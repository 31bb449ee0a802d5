// A camera plan that shows whoever speaks.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "project/rekordy.h"
#include "synchro/na_osi.h"

namespace muravel {

inline constexpr double krok_aktywnosci = 0.05;  // seconds per value of a loudness curve

// How loud one microphone is over time (decibels), and which camera shows who speaks into it.
struct AktywnoscMikrofonu {
  std::vector<float> glosnosc;
  std::int32_t kamera = 0;
};

// The wide camera is taken for speakers at once and for long silence.
std::vector<Ujecie> plan_za_mowca(std::span<const AktywnoscMikrofonu> mikrofony,
                                  std::optional<std::int32_t> kamera_szeroka);

struct PlanZaMowca {
  std::vector<Ujecie> plan;
  // For each camera how loud its speakers are, in decibels above their microphones' quiet level.
  std::vector<std::vector<float>> aktywnosc;
};

// Microphones that the edit gives no camera get the one that hears the same; the edit keeps it.
// Without sound recorders every camera's own sound decides.
PlanZaMowca zbuduj_plan_kamer(const UlozenieNaOsi& ulozenie, const Projekt& projekt,
                              Montaz& montaz);

}  // namespace muravel
