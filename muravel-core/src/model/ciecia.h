// The cut model: for every frame of a recording, how likely the frame stays in the edit.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "model/opis.h"
#include "model/sesja.h"

namespace muravel {

struct ModelCiec {
  const OpisModelu* opis;
  std::vector<Sesja> sesje;  // an ensemble: their answers are averaged
};

ModelCiec wczytaj_model_ciec(const OpisModelu& opis, const std::filesystem::path& modele,
                             Urzadzenie urzadzenie);

// One value per frame each. Only `prob` is always there.
struct WyjscieModeluCiec {
  std::vector<float> prob;
  std::optional<std::vector<float>> offset, probB, offB;
};

// The recording is judged window by window, with context on both sides.
struct OknoModeluCiec {
  std::size_t okno, kontekst;  // frames
};
OknoModeluCiec domyslne_okno(const OpisModelu& opis);

// `cechy` are the features of all frames, frame after frame; windows of it are never copied.
WyjscieModeluCiec uruchom_model_ciec(const ModelCiec& model, std::span<const float> cechy,
                                     std::size_t ramek, OknoModeluCiec okno);

}  // namespace muravel
