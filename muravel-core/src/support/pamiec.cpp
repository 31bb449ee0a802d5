/*
 * Logs the process's present and peak memory, shifted from bytes to MB, if the environment asks
 * and the platform can tell.
 */
#include "support/pamiec.h"

#include "platforma/pamiec.h"
#include "support/srodowisko.h"
#include "wspolne/dziennik.h"

namespace muravel {

void raport_pamieci(std::string_view etap) {
  if (!srodowisko().pamiec.ustawiona()) return;
  if (const auto pamiec = pamiec_procesu())
    dziennik("[pamięć] {}: teraz {} MB, szczyt {} MB", etap, pamiec->teraz >> 20,
             pamiec->szczyt >> 20);
}

}  // namespace muravel
