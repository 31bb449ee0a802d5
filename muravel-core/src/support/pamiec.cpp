#include "support/pamiec.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>

#include "platforma/pamiec.h"

namespace muravel {

void raport_pamieci(std::string_view etap) {
  if (!std::getenv("MURAVEL_PAMIEC")) return;
  if (const auto pamiec = pamiec_procesu())
    fmt::print(stderr, "[pamięć] {}: teraz {} MB, szczyt {} MB\n", etap, pamiec->teraz >> 20,
               pamiec->szczyt >> 20);
}

}  // namespace muravel
