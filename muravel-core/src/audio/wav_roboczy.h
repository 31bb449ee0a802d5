// Decoded copies of recordings in the work folder: 32-bit float WAV files that everything after
// the import reads from.
#pragma once
#include <filesystem>

#include "media/dekoder_dzwieku.h"

namespace muravel {

// Decodes a track into a WAV file. Throws BladMediow or BladZapisuWav.
void zapisz_dzwiek_jako_wav(const std::filesystem::path& zrodlo, const std::filesystem::path& cel,
                            const OpcjeDekodowania& opcje = {});

// Makes sure that the work file holds the whole track, which should last about `trwanie` seconds,
// and `najmniej` at least. False when the file from before still does. Whoever wants a file that is
// being made waits for it. Channels aren't compared: the file's name has to tell them.
bool przygotuj_wav_roboczy(const std::filesystem::path& zrodlo,
                           const std::filesystem::path& plik_roboczy, const OpcjeDekodowania& opcje,
                           double trwanie, double najmniej = 0);

}  // namespace muravel
