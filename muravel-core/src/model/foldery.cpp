#include "model/foldery.h"

#include <cstdlib>

#include "platforma/foldery.h"

namespace muravel {

namespace {

std::filesystem::path zmienna(const char* nazwa, const std::filesystem::path& zamiast) {
  const char* const sciezka = std::getenv(nazwa);
  return sciezka ? std::filesystem::path(sciezka) : zamiast;
}

}  // namespace

// Read once: another thread may have changed the environment by the next call.
const FolderyModeli& foldery_modeli() {
  static const auto& foldery = *new FolderyModeli([] {
    FolderyModeli foldery{.modele = zmienna("MURAVEL_MODELE", folder_programu() / "modele")};
    foldery.parakeet = zmienna("MURAVEL_PARAKEET", foldery.modele / "parakeet-onnx");
    return foldery;
  }());
  return foldery;
}

const FolderyWhispera& foldery_whispera() {
  static const auto& foldery = *new FolderyWhispera{
      .rdzen = zmienna("MURAVEL_WHISPER", foldery_modeli().modele / "whisper-fenka4a-onnx"),
      .reszta = foldery_modeli().modele / "onnx"};
  return foldery;
}

}  // namespace muravel
