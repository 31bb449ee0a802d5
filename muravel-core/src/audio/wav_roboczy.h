// Decoded copies of recordings in the work folder: 32-bit float WAV files that everything after
// the import reads from.
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>

#include "support/przerwanie.h"

namespace muravel {

struct OpcjeWavu {
  std::optional<std::int32_t> strumien;        // in the recording; else its best one
  std::optional<std::uint32_t> czestotliwosc;  // else the recording's own
  std::optional<std::uint16_t> kanalow;        // else the recording's own; the file's name tells
  std::optional<double> najdluzej;             // seconds; what follows is left out
  bool bez_przerw = false;                     // OpcjeDekodowania::bez_przerw
  double najmniej = 0;                         // seconds; a shorter file from before is made again
  Przerwanie przerwanie;
};

struct ZapisanyDzwiek {
  std::uint32_t czestotliwosc = 0;
  std::size_t kanalow = 0;
  std::uint64_t ramek = 0;
};

// Decodes a track into a WAV file. Throws BladMediow or BladZapisuWav.
ZapisanyDzwiek zapisz_dzwiek_jako_wav(const std::filesystem::path& zrodlo,
                                      const std::filesystem::path& cel, const OpcjeWavu& opcje);

struct WavRoboczy {
  std::uint32_t czestotliwosc = 0;
  bool zdekodowany_teraz = false;  // false: the file from before still fits
};

// Makes sure that the work file holds the whole track, which should last `trwanie` seconds. Whoever
// wants a file that is being made waits for it.
WavRoboczy przygotuj_wav_roboczy(const std::filesystem::path& zrodlo,
                                 const std::filesystem::path& plik_roboczy, const OpcjeWavu& opcje,
                                 double trwanie);

}  // namespace muravel
