// Whether a downloaded installer may be run.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

// False: the maker didn't sign this file.
bool podpis_aktualizacji_ok(std::filesystem::path plik, PodpisPliku podpis);

}  // namespace muravel::api
