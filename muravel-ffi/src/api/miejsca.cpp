/*
 * Passes the interface's questions about project and work folders on to the functions that do the
 * work, taking records apart into single arguments. It keeps no state of its own.
 */
#include "muravel-ffi/src/api/miejsca.h"

#include "media/robocze.h"
#include "project/miejsca.h"
#include "project/porzadki.h"

namespace muravel::api {

void ustaw_miejsca(WybraneMiejsca miejsca) {
  muravel::ustaw_miejsca(miejsca.projekty, miejsca.robocze);
}

Miejsce miejsce_projektow(std::optional<std::string> folder) {
  return muravel::miejsce_projektow(folder);
}

Miejsce miejsce_roboczych(std::optional<std::string> folder) {
  return muravel::miejsce_roboczych(folder);
}

// The prefix is needed: the plain name would find this very function, which would then call itself
// without end. The same holds for its neighbours that share a name with what they call.
OcenaFolderu ocen_folder(std::string folder) { return muravel::ocen_folder(folder); }

PrzeniesioneProjekty przenies_projekty(PrzeprowadzkaProjektow miejsca) {
  return muravel::przenies_projekty(miejsca.stare, miejsca.nowe);
}

std::uint32_t odbierz_projekty(std::optional<std::string> miejsce) {
  return muravel::odbierz_projekty(miejsce);
}

std::uint64_t wyczysc_robocze(std::optional<std::string> folder) {
  return muravel::wyczysc_robocze(folder);
}

std::uint64_t wyczysc_pliki_robocze() { return wyczysc_katalog_roboczy(); }

std::uint64_t usun_niedokonczone_robocze() { return usun_niedokonczone(); }

void posprzataj() { muravel::posprzataj(); }

}  // namespace muravel::api
