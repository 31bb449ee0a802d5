// Where the models lie.
#pragma once
#include "project/manifest.h"

namespace muravel {

// MURAVEL_MODELE and MURAVEL_PARAKEET, else "modele" beside the program, and "parakeet-onnx" there.
const FolderyModeli& foldery_modeli();

// Whether a model's file is there. One that can't be looked at isn't.
bool jest_plik(const std::filesystem::path& plik);

// The program brings small models of its own, in a folder among the user's and in the same form.
std::filesystem::path domyslne_modele(const std::filesystem::path& modele);
// The user's file, or while there is none the program's own of that name.
std::filesystem::path plik_modelu(const std::filesystem::path& modele,
                                  const std::filesystem::path& plik);

struct FolderyWhispera {
  std::filesystem::path rdzen;   // encoder and decoder
  std::filesystem::path reszta;  // the models between and beside them
};

// MURAVEL_WHISPER, else "whisper-fenka4a-onnx" among the models, and "onnx" there.
const FolderyWhispera& foldery_whispera();

}  // namespace muravel
