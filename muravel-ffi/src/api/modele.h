// The models: which ones there are, whether their files are complete, where they run.
#pragma once
#include "bridge/rekordy.h"
#include "model/foldery.h"

namespace muravel::api {

// Those whose files are there come first: the first one is the one to begin with.
std::vector<ModelInfo> modele();
std::vector<ModelInfo> modele_w_folderach(const FolderyModeli& foldery,
                                          const FolderyWhispera& whisper);
// About what the user adds. Without it the program's own small models cut pauses; `wagiParakeeta`
// tells whether "wolmar41test" writes words.
ZasobyInfo sciezki_zasobow();
// The files whose content isn't what it should be.
std::vector<std::string> sprawdz_sumy_modeli();

// For models loaded from now on. Gives "dml" or "cpu": what the choice means on this computer.
std::string ustaw_ort(std::string wybor);
std::vector<std::string> opis_kart();

}  // namespace muravel::api
