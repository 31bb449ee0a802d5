// The models: which ones there are, whether their files are complete, where they run.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

std::vector<ModelInfo> modele();
ZasobyInfo sciezki_zasobow();
// The files whose content isn't what it should be.
std::vector<std::string> sprawdz_sumy_modeli();

// For models loaded from now on. Gives "dml" or "cpu": what the choice means on this computer.
std::string ustaw_ort(std::string wybor);
std::vector<std::string> opis_kart();

}  // namespace muravel::api
