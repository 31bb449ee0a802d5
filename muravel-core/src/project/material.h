// What a project is made of: its recordings and the sound that the edit cuts. Whatever isn't a WAV
// file is decoded into the work folder once; later calls find it there. Failures are Blad.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "audio/dzwiek.h"
#include "audio/wav_roboczy.h"
#include "media/sonda.h"
#include "project/biblioteka.h"
#include "project/rekordy.h"
#include "support/przerwanie.h"

namespace muravel {

// The recording, or every clip in order; both lists are equally long.
struct ZrodlaProjektu {
  std::vector<std::filesystem::path> sciezki;
  std::vector<OpisMediow> opisy;
};
ZrodlaProjektu zrodla_projektu(const Projekt& projekt);

// The project's sound at its own rate, as long as it was analysed. With `zrodla` it is their mix;
// projects of several clips don't know them. Reading fails where a recording has ended long before:
// another file has taken its place.
std::unique_ptr<ZrodloDzwieku> dzwiek_projektu(const Projekt& projekt,
                                               const std::vector<ZrodloMiksu>& zrodla,
                                               const Przerwanie& przerwanie = {});

// The recording's sound as a WAV file; for projects of one recording.
std::filesystem::path wav_nagrania(const Projekt& projekt, const Przerwanie& przerwanie = {});

// The same for any track of a recording. Later tracks get the rate of the first one, so that all
// can be mixed and cut at the same positions.
std::filesystem::path wav_sciezki(const std::filesystem::path& nagranie, const OpisMediow& opis,
                                  std::int32_t sciezka, OpcjeDekodowania opcje = {});

// Earlier versions left out where a recording's sound was missing. Their edits go on without that
// silence, and are known by it: they count the sound shorter than the file does.
bool bez_przerw(const Projekt& projekt, const OpisMediow& opis);

// Clips joined end to end.
struct PolaczoneNagranie {
  std::filesystem::path wav;
  std::vector<Klip> klipy;
};
struct OpcjeLaczenia {
  std::function<void(std::string_view etap, double ulamek)> postep;
  Przerwanie przerwanie;
  // For an edit that exists: its rate, and the clips as it counts them.
  std::uint32_t czestotliwosc = 0;  // else the first clip's
  std::vector<Klip> w_montazu;
};
PolaczoneNagranie wypakuj_dzwiek(const std::vector<std::filesystem::path>& klipy,
                                 const OpcjeLaczenia& opcje = {});

}  // namespace muravel
