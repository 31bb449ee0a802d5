// The cut model: for every frame of a recording, how likely the frame stays in the edit.
#pragma once
#include <optional>
#include <vector>

#include "model/opis.h"
#include "model/sesja.h"
#include "support/liczenie.h"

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

// Long recordings are judged window by window, with context on both sides. In frames.
struct OknoModeluCiec {
  std::size_t okno, kontekst;
};
OknoModeluCiec domyslne_okno(SiatkaRamek siatka);

// The matrix has a row per frame (features/cechy.h).
WyjscieModeluCiec uruchom_model_ciec(const ModelCiec& model, const Macierz<float>& cechy,
                                     OknoModeluCiec okno);

}  // namespace muravel
