// Work files: decoded tracks, previews and waveform peaks, kept in one folder to be used again and
// deleted as a whole. A work file's name changes whenever its source changes, and every module
// builds the same names to find the same files.
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platforma/blokada.h"

namespace muravel {

// The place that the user chose for them; absent or blank means the default folder.
void ustaw_miejsce_robocze(const std::optional<std::string>& miejsce);

// The work folder in use, created when missing. A chosen place that can't be had is replaced by
// the default folder; a BladSystemu when that fails too.
std::filesystem::path katalog_roboczy();
// The work folder of a place, or the default one; not created.
std::filesystem::path katalog_roboczy_w(const std::optional<std::string>& miejsce);

// Follows from the source's path, size and time of change; from its path alone when it is missing.
std::uint64_t klucz_zrodla(const std::filesystem::path& zrodlo);

// The source's name without extension, short enough to begin a work file's name; "material" when it
// has none.
std::string rdzen_pliku_roboczego(const std::filesystem::path& zrodlo);

// "{stem}-{key}-{track}.wav" in the folder: the decoded sound of one track.
std::filesystem::path nazwa_pliku_roboczego(const std::filesystem::path& folder,
                                            const std::filesystem::path& zrodlo, int sciezka);

// The same digits for clips that are joined in this order.
std::uint64_t klucz_klipow(const std::vector<std::filesystem::path>& klipy);

// Held by whoever makes or reads work files that belong to no project yet, so that nobody clears
// them away. Never fails: at worst they are made again.
class UzywaneRobocze {
 public:
  UzywaneRobocze();

 private:
  std::optional<Blokada> blokada_;
};

// Deletes the work files whose names begin and end so.
void usun_robocze(std::string_view poczatek, std::string_view koniec = {});

// --- Cleaning up. Each tells how many bytes are free again

// The work files that none of these recordings needs, unless somebody uses some at the moment. A
// recording that is out of reach keeps all that has its name.
struct PotrzebneRobocze {
  std::vector<std::filesystem::path> zrodla;
  std::vector<std::filesystem::path> na_osi;              // placed on a common timeline
  std::vector<std::vector<std::filesystem::path>> klipy;  // joined
};
std::uint64_t usun_zbedne_robocze(const PotrzebneRobocze& potrzebne);

// Every file below the folder; folders, links and projects stay. What can't be deleted is left.
std::uint64_t usun_pliki_pod(const std::filesystem::path& folder);
std::uint64_t wyczysc_katalog_roboczy();
// Temporary files that nobody has written to for 15 minutes.
std::uint64_t usun_niedokonczone();

}  // namespace muravel
