/*
 * Writes the model's failures to the journal and its diagnostic lines to standard output.
 */
#include "interface/model/otoczenie.h"

#include <fmt/format.h>

#include <cstdio>

#include "interface/podstawy/plynnosc.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {

void Otoczenie::awaria(std::string_view gdzie, const std::exception& blad) const {
  std::string tekst = fmt::format("{}: {}", gdzie, blad.what());
  // Only the last text is compared: failures A, A, B, A give three lines.
  if (tekst == ostatniaAwaria) return;
  dziennik("{}", tekst);
  ostatniaAwaria = std::move(tekst);
}

void Otoczenie::wypisz(const std::string& tekst) const {
  fmt::print("[edytor] {} {} · {}\n", Plynnosc::znacznik(), tekst, stan ? stan() : "");
  std::fflush(stdout);
}

}  // namespace muravel::interfejs
