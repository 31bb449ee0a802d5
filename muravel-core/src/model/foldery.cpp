#include "model/foldery.h"

#include <cstdlib>

#include "platforma/foldery.h"

namespace muravel {

// Read once: another thread may have changed the environment by the next call.
const FolderyModeli& foldery_modeli() {
  static const auto& foldery = *new FolderyModeli([] {
    const auto zmienna = [](const char* nazwa, const std::filesystem::path& zamiast) {
      const char* const sciezka = std::getenv(nazwa);
      return sciezka ? std::filesystem::path(sciezka) : zamiast;
    };
    FolderyModeli foldery{.modele = zmienna("MURAVEL_MODELE", folder_programu() / "modele")};
    foldery.parakeet = zmienna("MURAVEL_PARAKEET", foldery.modele / "parakeet-onnx");
    return foldery;
  }());
  return foldery;
}

}  // namespace muravel
