// What a recording holds, known before anything is decoded. Any thread may ask.
#pragma once
#include "media/timecode.h"
#include "wspolne/siatka_klatek.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

struct AVStream;

namespace muravel {

struct StrumienAudio {
  std::int32_t indeks = 0;  // of the stream in its file: what the decoder takes
  std::uint32_t numer = 1;  // among the tracks that can be decoded
  double poczatek = 0;      // seconds into the file: pictures may begin before
  double trwanie = 0;       // seconds, as the file says; 0 when unknown
  std::string kodek;        // as people know it: "AAC"
  std::uint32_t czestotliwosc = 0;
  std::uint16_t kanalow = 0;
  std::optional<std::uint16_t> bity;  // per sample; only PCM has them
  bool skompresowany = true;
  std::optional<std::int64_t> przeplywnosc;  // bits per second
  std::optional<std::string> jezyk, tytul;

  friend bool operator==(const StrumienAudio&, const StrumienAudio&) = default;
};

// How numbers become colours, in the code points of ITU-T H.273; 2 is unknown.
struct Barwy {
  int podstawowe = 2, przejscie = 2, macierz = 2;

  friend bool operator==(const Barwy&, const Barwy&) = default;
};

struct StrumienWideo {
  std::string kodek;
  double klatek_na_sekunde = 30;
  std::uint32_t szerokosc = 0, wysokosc = 0;                // as seen, after the rotation
  std::uint32_t szerokosc_zapisu = 0, wysokosc_zapisu = 0;  // as stored
  std::int32_t obrot = 0;                                   // degrees clockwise, 0 to 359
  Ulamek piksel{1, 1};                                      // its width to its height, as seen
  bool alfa = false;
  Barwy barwy;
  std::optional<std::int64_t> przeplywnosc;  // bits per second

  friend bool operator==(const StrumienWideo&, const StrumienWideo&) = default;
};

struct OpisMediow {
  std::vector<StrumienAudio> dzwiek;  // the first is the main track; never empty after sonduj
  std::optional<StrumienWideo> obraz;
  std::optional<Timecode> timecode;      // from the "timecode" tag,
  std::optional<Timecode> timecode_xmp;  // or else from an editing program's metadata
  double trwanie = 0;                    // seconds; 0 when unknown
  bool zgadniete = false;                // the length follows from the file's size: it may be off
  double przesuniecie = 0;               // przesuniecie_edit_listy

  friend bool operator==(const OpisMediow&, const OpisMediow&) = default;
};

// Throws BladMediow, also for a file without sound.
OpisMediow sonduj(const std::filesystem::path& plik);
// The same of its tracks and length alone: the pictures of a large film take time to describe.
OpisMediow sonduj_dzwiek(const std::filesystem::path& plik);

StrumienWideo opisz_obraz(const AVStream& strumien);

// Seconds since 1970-01-01 UTC.
std::optional<double> czas_utworzenia(const std::filesystem::path& plik);

// "Lektor, pol, stereo, 48 kHz, AAC"
std::string opis_strumienia_audio(const StrumienAudio& strumien);

}  // namespace muravel
