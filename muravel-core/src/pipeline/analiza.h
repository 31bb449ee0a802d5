// The analysis: a recording goes in, its transcript and its first cut come out.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "asr/parakeet.h"
#include "freeroam/glowica.h"
#include "korund/transkrypcja.h"
#include "model/ciecia.h"
#include "model/foldery.h"
#include "project/rekordy.h"

namespace muravel {

// The mode that also removes the weakest utterances. Every other mode only cleans up.
inline constexpr std::string_view tryb_freeroam = "freeroam";

struct UstawieniaAnalizy {
  std::string tryb = "scripted";
  std::string model = "korund_wew12d";
  std::optional<double> budzet;  // share of the utterances that the freeroam mode drops
  double sila = 0;               // shifts the budget that is computed when none is given
  std::optional<std::int32_t> audioTrackID;           // stream to decode; the best one by itself
  std::optional<std::filesystem::path> plik_dzwieku;  // decoded instead of the recording
  // What is known already isn't recognised again.
  std::optional<std::vector<Word>> slowa;
  std::optional<TranskrypcjaKorunda> transkrypcja_korundu;
};

// The models that analyses have loaded so far. For one analysis at a time.
class PotokAnalizy {
 public:
  PotokAnalizy(std::filesystem::path modele, std::filesystem::path parakeet,
               FolderyWhispera whisper = foldery_whispera());

  const std::filesystem::path& modele() const { return modele_; }
  const std::filesystem::path& folder_parakeeta() const { return folder_parakeeta_; }
  const FolderyWhispera& whisper() const { return whisper_; }

  // Each is loaded on first use, where `wybor_wykonania` says, and kept.
  const ModelParakeeta& parakeet();
  const GlowicaFreeroam& glowica();
  // What a cut model says of each frame. One of the Korund path is needed once and isn't kept.
  WyjscieModeluCiec ocen_ramki(const OpisModelu& opis, const Wiersze& cechy,
                               const PostepPracy& postep);

  // Gives back the memory of the first two.
  void zwolnij_rozpoznawanie();

 private:
  std::filesystem::path modele_, folder_parakeeta_;
  FolderyWhispera whisper_;
  std::optional<ModelParakeeta> parakeet_;
  std::optional<GlowicaFreeroam> glowica_;
  std::map<std::string_view, ModelCiec> modele_ciec_;  // by the id of their description
};

// Told the stage (a Polish text that the interface knows) and the share done, 0 to 1.
using PostepAnalizy = std::function<void(std::string_view etap, double ulamek)>;

// Tells a stage to have begun when the share `od` is done, and returns what tells it on its way to
// `ku`.
PostepPracy zacznij_etap(const PostepAnalizy& postep, std::string_view etap, double od, double ku);

// Every failure is a Blad whose text begins with "analiza: " and suits the user.
AnalysisResult uruchom_analize(PotokAnalizy& potok, const std::filesystem::path& nagranie,
                               const UstawieniaAnalizy& ustawienia, const PostepAnalizy& postep);

}  // namespace muravel
