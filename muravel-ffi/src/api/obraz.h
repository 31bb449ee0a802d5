// The picture in the editor.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

WynikTablicy wchlon_lut(IdProjektu id, std::filesystem::path tablica);

}  // namespace muravel::api
