// The failures of wspolne/bledy.def, to throw and to ask for:
//   throw Blad(bledy::nieznany_kodek, {nazwa_pliku(plik), kodek});
//   throw Blad(bledy::nieudany_zapis, {}, przyczyna);
//   if (blad.jest(bledy::pelny_dysk)) …
#pragma once
#include "wspolne/blad.h"

namespace muravel::bledy {

#define BLAD(nazwa, ...) inline constexpr RodzajBledu nazwa{#nazwa, __VA_ARGS__};
#include "wspolne/bledy.def"
#undef BLAD

}  // namespace muravel::bledy
