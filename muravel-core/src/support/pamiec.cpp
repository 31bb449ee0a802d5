#include "support/pamiec.h"

#include <cstdio>
#include <cstdlib>

#include "platforma/pamiec.h"
#include "wspolne/dziennik.h"

namespace muravel {

void raport_pamieci(std::string_view etap) {
  if (!std::getenv("MURAVEL_PAMIEC")) return;
  if (const auto pamiec = pamiec_procesu())
    dziennik("[pamięć] {}: teraz {} MB, szczyt {} MB", etap, pamiec->teraz >> 20,
             pamiec->szczyt >> 20);
}

}  // namespace muravel
