// What the module's files share with each other only.
#pragma once
#include <filesystem>
#include <mutex>
#include <set>

#include "platforma/wspolna_blokada.h"
#include "wspolne/blad.h"

namespace muravel {

// Held while any file of any project is written, and while a whole project is copied, moved or
// deleted.
std::unique_lock<WspolnaBlokada> blokada_zapisow();

// A project's folder, for ever. It loses its name first: half a project is none. Under the lock.
void usun_projekt(const std::filesystem::path& katalog);

// Every projects folder that was ever in use. Notes this one, too.
std::set<std::filesystem::path> znane_katalogi(const std::filesystem::path& uzywany);

// Why a folder can't be a place: one day what is around it goes as a whole. Null: it can.
const RodzajBledu* zla_okolica(const std::filesystem::path& folder);

}  // namespace muravel
