#include "interface/model/otoczenie.h"

#include <fmt/format.h>

#include <cstdio>

#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {

void Otoczenie::wypisz(const std::string& tekst) const {
  fmt::print("[edytor] {} {} · {}\n", Plynnosc::znacznik(), tekst, stan ? stan() : "");
  std::fflush(stdout);
}

}  // namespace muravel::interfejs
