/*
 * Passes the interface's start-up calls and questions about the computer on to the engine; the
 * version is a fixed text.
 */
#include "muravel-ffi/src/api/rdzen.h"

#include "muravel-ffi/src/bridge/wiadomosc.h"
#include "project/komputer.h"

namespace muravel::api {

void init_app() { wlacz_slady_panik(); }

void opisuj_bledy(bool tak) { muravel::opisuj_bledy(tak); }

std::string wersja_rdzenia() { return "0.1.0"; }

OpisKomputera opis_komputera() { return muravel::opis_komputera(); }

}  // namespace muravel::api
