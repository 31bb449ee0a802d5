// The clock that a camera wrote into its recording: hours, minutes, seconds and frames.
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace muravel {

struct Timecode {
  std::int64_t klatka = 0;              // continuous count of frames since 00:00:00:00
  std::int64_t klatek_na_sekunde = 25;  // whole ones
  bool drop = false;  // the text leaves out some frame numbers to keep up with the clock
  bool ntsc = false;  // in truth klatek_na_sekunde × 1000/1001

  friend bool operator==(const Timecode&, const Timecode&) = default;
};

// "01:00:00:00", or "00:01:00;02" with drop frame; nothing when it isn't a time at this rate.
std::optional<Timecode> timecode_z_tekstu(std::string_view tekst, std::int64_t klatek_na_sekunde,
                                          bool ntsc);
std::string tekst_timecode(const Timecode& timecode);

// The text that editing programs leave in the metadata of QuickTime and MP4 files.
std::optional<std::string> timecode_z_metadanych(const std::filesystem::path& plik);

}  // namespace muravel
