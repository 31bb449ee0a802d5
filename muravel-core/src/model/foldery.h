// Where the models lie.
#pragma once
#include "project/manifest.h"

namespace muravel {

// MURAVEL_MODELE and MURAVEL_PARAKEET, else "modele" beside the program, and "parakeet-onnx" there.
const FolderyModeli& foldery_modeli();

}  // namespace muravel
