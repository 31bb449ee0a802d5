// Where projects and work files are kept.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

void ustaw_miejsca(WybraneMiejsca miejsca);
Miejsce miejsce_projektow(std::optional<std::string> folder);
Miejsce miejsce_roboczych(std::optional<std::string> folder);
OcenaFolderu ocen_folder(std::string folder);
PrzeniesioneProjekty przenies_projekty(PrzeprowadzkaProjektow miejsca);
std::uint32_t odbierz_projekty(std::optional<std::string> miejsce);

// Of a place, of the one in use, and only what a broken run left in it. All give the bytes freed.
std::uint64_t wyczysc_robocze(std::optional<std::string> folder);
std::uint64_t wyczysc_pliki_robocze();
std::uint64_t usun_niedokonczone_robocze();

// Of all that nobody needs any more.
void posprzataj();

}  // namespace muravel::api
