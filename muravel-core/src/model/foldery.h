// Where the models lie.
#pragma once
#include "project/manifest.h"

namespace muravel {

// MURAVEL_MODELE and MURAVEL_PARAKEET, else "modele" beside the program, and "parakeet-onnx" there.
const FolderyModeli& foldery_modeli();

struct FolderyWhispera {
  std::filesystem::path rdzen;   // encoder and decoder
  std::filesystem::path reszta;  // the models between and beside them
};

// MURAVEL_WHISPER, else "whisper-fenka4a-onnx" among the models, and "onnx" there.
const FolderyWhispera& foldery_whispera();

}  // namespace muravel
