// From a recording to a new project.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

Sonda sonda(std::filesystem::path plik);

// The last item carries the project.
void analizuj(std::filesystem::path plik, NazwaProjektu nazwa, OpcjeAnalizy opcje,
              Strumien<Postep> postep);
bool karta_zawiodla();

}  // namespace muravel::api
