// The edit as a film: MP4 with H.264 or QuickTime with ProRes.
#pragma once
#include "audio/dzwiek.h"
#include "export/os_eksportu.h"
#include "media/film.h"
#include "support/przerwanie.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>

namespace muravel {

struct ZlecenieWideo {
  std::span<const ZrodloEksportu> zrodla;
  std::span<const ElementOsi> elementy;  // where none lies the picture is black
  std::uint64_t czestotliwosc = 0;       // samples per second of their positions
  ZrodloDzwieku* dzwiek = nullptr;       // of the whole edit, at any rate; none: a silent film
  KodekWideo kodek = KodekWideo::h264;
  Przerwanie przerwanie;
};

struct WynikWideo {
  std::string koder;  // the encoder that this computer has
  std::int64_t przeplywnosc = 0;
  std::int64_t klatek = 0;
  std::uint32_t szerokosc = 0, wysokosc = 0;
};

// The file is complete or stays what it was. Failures are BladEksportu.
WynikWideo eksport_wideo(const ZlecenieWideo& zlecenie, const std::filesystem::path& cel);

// Whether a picture is larger than H.264 may be.
bool za_duzy_na_mp4(std::uint32_t szerokosc, std::uint32_t wysokosc);

}  // namespace muravel
