// What a project is made of: its recordings and the sound that the edit cuts.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "audio/dzwiek.h"
#include "media/dekoder_dzwieku.h"
#include "media/sonda.h"
#include "project/biblioteka.h"
#include "project/rekordy.h"

namespace muravel {

// The recording, or every clip in order; both lists are equally long.
struct ZrodlaProjektu {
  std::vector<std::filesystem::path> sciezki;
  std::vector<OpisMediow> opisy;
};
ZrodlaProjektu zrodla_projektu(const Projekt& projekt);

// The project's sound at its own rate. With `zrodla` it is their mix, as long as the recording;
// projects of several clips don't know them. Of the options only `postep` and `przerwano` count.
std::unique_ptr<ZrodloDzwieku> dzwiek_projektu(const Projekt& projekt,
                                               const std::vector<ZrodloMiksu>& zrodla,
                                               const OpcjeDekodowania& opcje = {});

// Clips joined end to end in a work file, which a later call with the same clips finds again.
struct PolaczoneNagranie {
  std::filesystem::path plik;
  std::vector<WejscieKlipu> klipy;
};
struct OpcjeLaczenia {
  std::function<void(std::string_view etap, double ulamek)> postep;
  std::function<bool()> przerwano;  // true ends the work with a Blad "export cancelled"
};
PolaczoneNagranie wypakuj_dzwiek(const std::vector<std::filesystem::path>& klipy,
                                 const OpcjeLaczenia& opcje = {});

}  // namespace muravel
