#include "model/foldery.h"

#include "platforma/foldery.h"
#include "support/srodowisko.h"

namespace muravel {
namespace {

std::filesystem::path folder(const Zmienna& wybrany, const std::filesystem::path& zamiast) {
  return wybrany.tekst() ? std::filesystem::path(*wybrany.tekst()) : zamiast;
}

}  // namespace

const FolderyModeli& foldery_modeli() {
  static const auto& foldery = *new FolderyModeli([] {
    FolderyModeli foldery{.modele = folder(srodowisko().modele, folder_programu() / "modele")};
    foldery.parakeet = folder(srodowisko().parakeet, foldery.modele / "parakeet-onnx");
    return foldery;
  }());
  return foldery;
}

const FolderyWhispera& foldery_whispera() {
  static const auto& foldery = *new FolderyWhispera{
      .rdzen = folder(srodowisko().whisper, foldery_modeli().modele / "whisper-fenka4a-onnx"),
      .reszta = foldery_modeli().modele / "onnx"};
  return foldery;
}

}  // namespace muravel
