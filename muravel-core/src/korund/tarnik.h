// Tarnik judges whole sentences: two models give each a score, which the cut model then sees on the
// sentence's frames.
#pragma once
#include <filesystem>

#include "korund/zdania.h"
#include "model/sesja.h"

namespace muravel {

struct ModelTarnika {
  Sesja pierwszy, drugi;
  std::size_t nx;                    // columns that the models want to see
  std::size_t crop;                  // sentences that they see at once
  std::size_t kolumna_pozycji_zero;  // a column that they were taught to do without: always 0
};

ModelTarnika wczytaj_tarnika(const std::filesystem::path& pakiet,
                             const std::filesystem::path& onnx);

// A row for each sentence: the scores of both models.
Macierz<float> uruchom_tarnika(const ModelTarnika& model, const ZdaniaTarnika& zdania);

// A row for each frame of 10 ms: both scores and 1, or zeros outside of the sentences.
Macierz<float> sciezka_ramek_tarnika(const ZdaniaTarnika& zdania, const Macierz<float>& oceny,
                                     std::size_t ramek);

}  // namespace muravel
