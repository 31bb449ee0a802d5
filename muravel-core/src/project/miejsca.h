// Where projects and work files are kept. The user may choose a place (a folder on some drive) for
// each; the interface remembers the choice and hands it over at every start. An absent or blank
// place means the default folder. Any thread. Nothing here fails unless it says so.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "wspolne/rekordy.h"

namespace muravel {

void ustaw_miejsca(const std::optional<std::string>& projekty,
                   const std::optional<std::string>& robocze);

// The projects folder now in use: MURAVEL_PROJEKTY, else the one in the chosen place.
std::filesystem::path katalog_projektow();
// The projects folder of a place, whatever is in use now.
std::filesystem::path katalog_projektow_w(const std::optional<std::string>& miejsce);
// The same for whoever lists projects or makes one. A Blad while the drive of the chosen place
// isn't connected: its folder is missing then, or an empty mount point that mustn't be filled.
std::filesystem::path dostepny_katalog_projektow();
// Fails as saving a new project would: for the start of long work that ends with one.
void sprawdz_miejsce_na_projekt();

Miejsce miejsce_projektow(const std::optional<std::string>& miejsce);
Miejsce miejsce_roboczych(const std::optional<std::string>& miejsce);
// Whether a folder can become a place. Creates it and writes a file into it for a moment, unless it
// lies where no place may be.
OcenaFolderu ocen_folder(const std::string& folder);
// Deletes the work files of a place; gives the bytes freed.
std::uint64_t wyczysc_robocze(const std::optional<std::string>& miejsce);

// What a folder's path says about it: on another computer, copied to the cloud. The second also
// takes the folders that are known to be.
bool udzial_sieciowy(std::string_view folder);
bool w_onedrive(std::string_view folder, const std::vector<std::string>& foldery_onedrive);

// Moves every project of the old place to the new one, if there is room for all. Each is copied,
// checked and only then deleted. After a crash the same call goes on where it stopped. A failure
// brings back what was moved already; where that fails too, it is a bledy::projekty_podzielone.
PrzeniesioneProjekty przenies_projekty(const std::optional<std::string>& stare,
                                       const std::optional<std::string>& nowe);
// The same with the projects folders themselves.
PrzeniesioneProjekty przenies_katalog_projektow(const std::filesystem::path& stary,
                                                const std::filesystem::path& nowy);
// Brings those to a place that a move which hasn't ended has left in any other. Gives their number.
std::uint32_t odbierz_projekty(const std::optional<std::string>& miejsce);

}  // namespace muravel
