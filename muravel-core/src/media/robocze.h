// Work files: decoded tracks, previews and waveform peaks, kept in one folder to be used again and
// deleted as a whole. A work file's name changes whenever its source changes, and every module
// builds the same names to find the same files.
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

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

struct Usuniete {
  std::uint64_t plikow = 0, bajtow = 0;
  friend bool operator==(const Usuniete&, const Usuniete&) = default;
};

// Deletes the work files whose names begin and end so.
void usun_robocze(std::string_view poczatek, std::string_view koniec = {});

// Every file below the folder; folders and links stay. What can't be deleted is left.
Usuniete usun_pliki_pod(const std::filesystem::path& folder);
Usuniete wyczysc_katalog_roboczy();
// Temporary files that nobody has written to for 15 minutes; gives the bytes freed.
std::uint64_t usun_niedokonczone();

}  // namespace muravel
