// The start of the core and what it says about itself and its computer.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

void init_app();
void opisuj_bledy(bool tak);
std::string wersja_rdzenia();
OpisKomputera opis_komputera();

}  // namespace muravel::api
