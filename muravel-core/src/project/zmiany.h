// Changes of projects that exist: each reads a file, changes it and writes it again. One at a time,
// so that none undoes another.
#pragma once
#include <filesystem>
#include <functional>
#include <mutex>
#include <string_view>

#include "platforma/wspolna_blokada.h"
#include "project/rekordy.h"

namespace muravel {

// Held from the reading to the writing, against other programs too; nobody takes it twice. One for
// all projects: each change takes a moment, and nobody has to keep a file for every project.
std::unique_lock<WspolnaBlokada> blokada_zmian();

// Changes the description. The caller names the projects folder, which the user may change
// meanwhile: everything that one change writes belongs into the same.
void zmien_opis(const std::filesystem::path& projekty, std::string_view id,
                const std::function<void(Projekt&)>& zmiana);

}  // namespace muravel
