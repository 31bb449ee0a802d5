/*
 * Lists the models with the usable ones in front, reports which model files are missing or wrong,
 * and turns the user's choice of processor into a setting. Nothing is kept here: the folders and
 * the manifest are asked for at each call, and the choice is handed on to the functions that hold
 * it.
 */
#include "muravel-ffi/src/api/modele.h"

#include <algorithm>
#include <array>

#include "asr/parakeet.h"
#include "korund/whisper.h"
#include "model/foldery.h"
#include "model/opis.h"
#include "model/wykonanie.h"
#include "project/miejsca.h"
#include "wspolne/tekst.h"

namespace muravel::api {
namespace {

// Korund's lists and smaller models come in one package, of which it reads all but one file.
bool pakiet_korundu_dostepny(const FolderyModeli& foldery) {
  // A missing file matters only if its path begins with one of these, so gaps in the files of
  // other models don't rule Korund out.
  static constexpr std::array poczatki{"korund8_pakiet/", "onnx/korund_", "onnx/prelan",
                                       "onnx/tarnik_"};
  const auto potrzebny = [](std::string_view plik) {
    // This file lies in the package too, but its absence alone doesn't make the package
    // unavailable.
    return plik != "korund8_pakiet/tarniks_meta.json" &&
           std::ranges::any_of(poczatki, [&](const char* p) { return plik.starts_with(p); });
  };
  // Only missing files are asked about; one of a wrong size doesn't count here, though
  // sciezki_zasobow reports it.
  return std::ranges::none_of(brakujace_pliki_modeli(manifest_modeli(), foldery).brakujace,
                              potrzebny);
}

}  // namespace

std::vector<ModelInfo> modele() { return modele_w_folderach(foldery_modeli(), foldery_whispera()); }

std::vector<ModelInfo> modele_w_folderach(const FolderyModeli& foldery,
                                          const FolderyWhispera& whisper) {
  const auto model = [](std::string_view id, std::string opis) {
    return ModelInfo{std::string(id), std::string(opis_modelu(id).nazwa), std::move(opis)};
  };
  std::vector modele{
      model("korund_wew12d",
            "Understands what is being said and how each sentence fits the whole recording: "
            "listens with a fine-tuned Whisper and cuts on the same tight boundaries."),
      model("wolmar41test",
            "The previous model: recognizes speech with Parakeet and cuts by how the speech "
            "sounds, and in Digest Drevik picks which utterances go. Choose it if you prefer "
            "its cuts or Korund is too heavy for this computer.")};
  // Nothing is removed, and the order above holds within both groups. With both models or neither
  // usable, "korund_wew12d" stays first; with only "wolmar41test" usable, that one moves ahead.
  std::ranges::stable_partition(modele, [&](const ModelInfo& model) {
    const OpisModelu& opis = opis_modelu(model.id);
    if (opis.korund) return pakiet_korundu_dostepny(foldery) && whisper_dostepny(whisper);
    // Needs Parakeet and the first of the model's paths; the list of paths must not be empty.
    return parakeet_dostepny(folder_parakeeta(foldery)) &&
           jest_plik(sciezki_modelu(opis, foldery.modele).front());
  });
  return modele;
}

ZasobyInfo sciezki_zasobow() {
  const FolderyModeli& foldery = foldery_modeli();
  const PaczkaModeli manifest = manifest_modeli();
  BrakiModeli braki = brakujace_pliki_modeli(manifest, foldery);
  std::vector<std::string> problemy = std::move(braki.brakujace);
  // Missing files come first, then those of a wrong size. Either kind makes `kompletne` false.
  std::ranges::move(braki.zly_rozmiar, std::back_inserter(problemy));
  return {.folderModeli = tekst_sciezki(foldery.modele),
          .folderParakeeta = tekst_sciezki(foldery.parakeet),
          .modelTestowy = jest_plik(foldery.modele / "onnx" / "wolmar41test.onnx"),
          .wagiParakeeta = jest_plik(foldery.parakeet / "encoder-model.onnx.data"),
          .folderProjektow = tekst_sciezki(katalog_projektow()),
          .wersjaModeli = manifest.wersja,
          .kompletne = problemy.empty(),
          .problemy = problemy};
}

std::vector<std::string> sprawdz_sumy_modeli() {
  return sprawdz_pliki_modeli(manifest_modeli(), foldery_modeli());
}

std::string ustaw_ort(std::string wybor) {
  // The cards are listed anew, so the choice is matched with those present now. The answer comes
  // from the outcome, not from the wish: whatever ends up on something other than a card is "cpu".
  const auto [wykonanie, karta] = wykonanie_z_ustawienia(wybor, wylicz_karty());
  ustaw_karte_dml(karta);
  ustaw_wybor_wykonania(wykonanie);
  return wykonanie.urzadzenie == Urzadzenie::karta ? "dml" : "cpu";
}

std::vector<std::string> opis_kart() {
  std::vector<std::string> opisy;
  // In the order of wylicz_karty; without cards the list is empty.
  for (const KartaGraficzna& karta : wylicz_karty()) opisy.push_back(opis_karty(karta));
  return opisy;
}

}  // namespace muravel::api
