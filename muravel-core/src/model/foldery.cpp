/*
 * Works out where the models lie: a setting from the environment wins, else a fixed folder beside
 * the program or among the models. Both folder sets are computed once on first use, the Whisper
 * one from foldery_modeli(), so a setting changed later has no effect. Single files are looked up
 * at call time.
 */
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
  // Never deleted, so the reference holds even while other statics are destroyed at exit.
  static const auto& foldery = *new FolderyModeli([] {
    FolderyModeli foldery{.modele = folder(srodowisko().modele, folder_programu() / "modele")};
    // Needs foldery.modele set already, since its fallback lies under it.
    foldery.parakeet = folder(srodowisko().parakeet, foldery.modele / "parakeet-onnx");
    return foldery;
  }());
  return foldery;
}

bool jest_plik(const std::filesystem::path& plik) {
  std::error_code bez_znaczenia;
  return std::filesystem::exists(plik, bez_znaczenia);
}

std::filesystem::path domyslne_modele(const std::filesystem::path& modele) {
  return modele / "domyslne";
}

std::filesystem::path plik_modelu(const std::filesystem::path& modele,
                                  const std::filesystem::path& plik) {
  const std::filesystem::path domyslny = domyslne_modele(modele) / plik;
  // With neither file there, the user's path is returned.
  const bool zastepuje = !jest_plik(modele / plik) && jest_plik(domyslny);
  return zastepuje ? domyslny : modele / plik;
}

const FolderyWhispera& foldery_whispera() {
  static const auto& foldery = *new FolderyWhispera{
      .rdzen = folder(srodowisko().whisper, foldery_modeli().modele / "whisper-fenka4a-onnx"),
      .reszta = foldery_modeli().modele / "onnx"};
  return foldery;
}

}  // namespace muravel
