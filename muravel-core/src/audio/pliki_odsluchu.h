// Files to listen to: an edit without rendering it, several tracks at once.
#pragma once
#include "wspolne/rekordy.h"

#include <filesystem>
#include <string>
#include <vector>

namespace muravel {

// A stretch of a file for the preview player; seconds.
struct KawalekEdl {
  std::filesystem::path plik;
  double poczatek = 0, dlugosc = 0;
};

// Writes the edit of a WAV file into another one and tells where its segments lie there.
std::vector<KawalekEdl> sklej_z_przenikaniem(const std::filesystem::path& wav,
                                             const std::vector<Seg>& segmenty,
                                             const std::filesystem::path& cel);

// The pieces as lines of an mpv edit list, without its first line.
std::string edl_tekst(const std::vector<KawalekEdl>& kawalki);

// Writes the tracks side by side into one file, two channels each. A track that ends early goes on
// in silence.
void zapisz_sciezki_razem(const std::vector<std::filesystem::path>& sciezki,
                          const std::filesystem::path& cel);

// Whether `razem` still is what zapisz_sciezki_razem makes of that many tracks as long as this one.
bool wav_zgodne(const std::filesystem::path& sciezka, std::size_t ile_sciezek,
                const std::filesystem::path& razem);

}  // namespace muravel
