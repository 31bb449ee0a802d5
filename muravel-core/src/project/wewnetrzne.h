// What the module's files share with each other only.
#pragma once
#include <filesystem>
#include <mutex>

#include "platforma/wspolna_blokada.h"

namespace muravel {

// Held while any file of any project is written, and while a whole project is copied, moved or
// deleted.
std::unique_lock<WspolnaBlokada> blokada_zapisow();

// A project's folder. Its description goes first: half a project is none. Under the lock.
void usun_projekt(const std::filesystem::path& katalog);

}  // namespace muravel
