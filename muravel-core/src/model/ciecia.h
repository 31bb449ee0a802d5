// The cut model: for every frame of a recording, how likely the frame stays in the edit.
#pragma once
#include <vector>

#include "model/opis.h"
#include "model/sesja.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {

struct ModelCiec {
  const OpisModelu* opis;
  std::vector<Sesja> sesje;  // an ensemble: their answers are averaged
};

ModelCiec wczytaj_model_ciec(const OpisModelu& opis, const std::filesystem::path& modele,
                             Urzadzenie urzadzenie);

// One value per frame each; empty when the model doesn't give it, which `prob` never is.
struct WyjscieModeluCiec {
  std::vector<float> prob;         // how likely the frame stays
  std::vector<float> offset;       // by how many frames an edge there is off
  std::vector<float> probB, offB;  // the same by the model's second opinion
};

// Long recordings are judged window by window, with context on both sides. In frames.
struct OknoModeluCiec {
  std::size_t okno, kontekst;
};
OknoModeluCiec domyslne_okno(SiatkaRamek siatka);

// There is a row per frame (features/cechy.h).
WyjscieModeluCiec uruchom_model_ciec(const ModelCiec& model, const Wiersze& cechy,
                                     OknoModeluCiec okno, const PostepPracy& postep = {});

}  // namespace muravel
