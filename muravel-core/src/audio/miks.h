// Several recordings as one sound: added up, or one after another. Everything is decoded and
// written block by block.
#pragma once
#include "audio/dzwiek.h"
#include "audio/wav_roboczy.h"
#include "media/dekoder_dzwieku.h"
#include "wspolne/blad.h"
#include "wspolne/rekordy.h"

#include <filesystem>
#include <span>
#include <string>
#include <vector>

namespace muravel {

// "Nie ma czego złożyć.", or a clip whose rate isn't the first one's.
class BladKlipow : public Blad {
 public:
  using Blad::Blad;
};

// The sum of the sources at their gains. The first one decides rate, channels and length. Of the
// options only `postep` and `przerwano` count. No source: an empty sound.
Dzwiek wczytaj_zrodlo_miksu(std::span<const ZrodloMiksu> zrodla,
                            const OpcjeDekodowania& opcje = {});

// The same sum, into a WAV file.
ZapisanyDzwiek zapisz_zrodlo_wav(std::span<const ZrodloMiksu> zrodla,
                                 const std::filesystem::path& cel);

// Stereo whose channels are the same sound becomes mono.
Dzwiek stereo_czy_mono(Dzwiek dzwiek);

struct DolaczonyKlip {
  std::string nazwa;                       // of its file
  std::uint64_t poczatek = 0, koniec = 0;  // frames of the joined sound
};

struct PolaczoneKlipy {
  std::uint32_t czestotliwosc = 0;
  std::size_t kanalow = 0;
  std::vector<DolaczonyKlip> klipy;  // those that have sound
};

// Writes clips one after another into a WAV file.
PolaczoneKlipy zmiksuj(std::span<const std::filesystem::path> klipy,
                       const std::filesystem::path& cel);

}  // namespace muravel
