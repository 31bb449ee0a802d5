// The Freeroam head ranks the utterances of a recording, so that the weakest can go although
// nothing is wrong with them.
#pragma once
#include <filesystem>
#include <optional>
#include <span>
#include <vector>

#include "asr/parakeet.h"
#include "model/sesja.h"
#include "project/rekordy.h"

namespace muravel {

struct GlowicaFreeroam {
  Sesja rzut;   // squeezes the encoder's states
  Sesja ocena;  // judges the utterances
};

GlowicaFreeroam wczytaj_glowice_freeroam(const std::filesystem::path& modele,
                                         Urzadzenie urzadzenie);

// Features of the cut model's frames, frame after frame.
struct CechyRamek {
  std::vector<float> wartosci;
  std::size_t szerokosc;
  double krok;  // seconds per frame

  std::size_t ramek() const { return wartosci.size() / szerokosc; }
};

// One entry per utterance; nothing for one too short to be judged.
struct WynikGlowicy {
  std::vector<std::optional<double>> ranking;    // higher is better
  std::vector<std::optional<double>> p_zostaje;  // how likely it stays in the edit
};

WynikGlowicy uruchom_glowice_freeroam(const GlowicaFreeroam& glowica, const CechyRamek& cechy,
                                      const StanyEnkodera& stany,
                                      std::span<const Utterance> wypowiedzi);

// The acoustic scores and the head's, each brought to a common scale and added.
std::vector<double> polacz_ranking(std::span<const double> akustyczny,
                                   std::span<const std::optional<double>> glowicy);

}  // namespace muravel
