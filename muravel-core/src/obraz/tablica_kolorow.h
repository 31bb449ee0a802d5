// Colour look-up tables: `.cube` files that a project takes in and applies to its picture.
#pragma once
#include <filesystem>
#include <string_view>

#include "wspolne/rekordy.h"

namespace muravel {

// Keeps a copy of the table in the project's folder "kolory", which the picture's filters
// understand however the table is written. A name that another table has already gets a number.
// What isn't a whole table comes back as a reason for the user; a Blad means that the project is
// unknown or that the copy failed.
WynikTablicy wchlon_tablice(std::string_view id_projektu, const std::filesystem::path& plik);

}  // namespace muravel
