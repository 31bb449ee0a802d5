#include "interface/model/otoczenie.h"

#include <fmt/format.h>

#include <cstdio>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

void Otoczenie::wypisz(const std::string& tekst) const {
  static const double start = teraz();
  fmt::print("[edytor] t={:.3f} {} · {}\n", teraz() - start, tekst, stan ? stan() : "");
  std::fflush(stdout);
}

}  // namespace muravel::interfejs
