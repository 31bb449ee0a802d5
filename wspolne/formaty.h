// What Muravel reads and writes. Whoever lists formats takes them from here: dialogs, tiles,
// assistants' tools, and the core that makes the files.
#pragma once
#include <algorithm>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "wspolne/tekst.h"

namespace muravel {

// --- Recordings, by their extensions

inline constexpr std::string_view rozszerzenia_filmow[] = {"mov", "mp4", "mkv"};
inline constexpr std::string_view rozszerzenia_dzwieku[] = {"wav", "aiff", "aif",  "caf",
                                                            "mp3", "m4a",  "flac", "aac"};

template <std::size_t ile>
bool ma_rozszerzenie(const std::filesystem::path& plik, const std::string_view (&znane)[ile]) {
  const std::string rozszerzenie = male_ascii(tekst_sciezki(plik.extension()));
  return !rozszerzenie.empty() &&
         std::ranges::find(znane, std::string_view(rozszerzenie).substr(1)) != std::end(znane);
}

// What people call a sound with so many channels.
inline std::string nazwa_kanalow(std::size_t kanalow) {
  if (kanalow < 2) return "mono";
  if (kanalow == 2) return "stereo";
  if (kanalow == 6 || kanalow == 8) return std::to_string(kanalow - 1) + ".1";
  return std::to_string(kanalow) + " ch";
}

// --- Exports

struct FormatEksportu {
  enum Grupa { film, dzwiek, os };  // a timeline for another editing program

  std::string_view rodzaj;  // by which calls of the core name it
  Grupa grupa;
  std::string_view rozszerzenie;
  std::string_view tytul, podtytul;           // of its tile
  std::string_view dla_asystenta, odmiana{};  // what assistants ask for: "mov" and "lt"
};

// In the order of the tiles.
inline constexpr FormatEksportu formaty_eksportu[] = {
    {"prores-hq", FormatEksportu::film, "mov", "ProRes", "422 HQ", "mov", "hq"},
    {"prores-standard", FormatEksportu::film, "mov", "ProRes", "422", "mov", "standard"},
    {"prores-lt", FormatEksportu::film, "mov", "ProRes", "422 LT", "mov", "lt"},
    {"prores-proxy", FormatEksportu::film, "mov", "ProRes", "Proxy", "mov", "proxy"},
    {"prores-4444", FormatEksportu::film, "mov", "ProRes", "4444", "mov", "xq4444"},
    {"h264", FormatEksportu::film, "mp4", "H.264", "MP4", "mp4"},
    {"wav", FormatEksportu::dzwiek, "wav", "WAV", "", "wav"},
    {"m4a", FormatEksportu::dzwiek, "m4a", "M4A", "AAC", "m4a"},
    {"fcpxml", FormatEksportu::os, "fcpxml", "FCPXML", "Final Cut, Resolve", "fcpxml"},
    {"fcp7", FormatEksportu::os, "xml", "XML", "Premiere", "xml"}};

constexpr const FormatEksportu* format_eksportu(std::string_view rodzaj) {  // null: there is none
  const auto format = std::ranges::find(formaty_eksportu, rodzaj, &FormatEksportu::rodzaj);
  return format == std::end(formaty_eksportu) ? nullptr : format;
}

}  // namespace muravel
