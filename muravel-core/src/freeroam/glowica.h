// The Freeroam head ranks the utterances of a recording, so that the weakest can go although
// nothing is wrong with them.
#pragma once
#include <filesystem>
#include <optional>
#include <span>
#include <vector>

#include "cut/ramki.h"
#include "model/sesja.h"
#include "project/rekordy.h"
#include "support/liczenie.h"

namespace muravel {

struct GlowicaFreeroam {
  Sesja rzut;   // squeezes the encoder's states
  Sesja ocena;  // judges the utterances
};

GlowicaFreeroam wczytaj_glowice_freeroam(const std::filesystem::path& modele,
                                         Urzadzenie urzadzenie);

// One entry per utterance; nothing for one too short to be judged.
struct WynikGlowicy {
  std::vector<std::optional<double>> ranking;    // higher is better
  std::vector<std::optional<double>> p_zostaje;  // how likely it stays in the edit
};

// `cechy` are features of the frames of `siatka`, `stany` the recogniser's encoder states.
WynikGlowicy uruchom_glowice_freeroam(const GlowicaFreeroam& glowica, SiatkaRamek siatka,
                                      const Wiersze& cechy, const Macierz<float>& stany,
                                      std::span<const Utterance> wypowiedzi);

// The acoustic scores and the head's, each brought to a common scale and added.
std::vector<double> polacz_ranking(std::span<const double> akustyczny,
                                   std::span<const std::optional<double>> glowicy);

}  // namespace muravel
