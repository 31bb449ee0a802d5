#include "wspolne/liczby.h"

#include <fmt/core.h>

namespace muravel {

double zaokraglona(double x, int miejsc) {
  const std::string dziesietnie = fmt::format("{:.{}f}", x, miejsc);
  double wynik = 0;
  std::from_chars(dziesietnie.data(), dziesietnie.data() + dziesietnie.size(), wynik);
  return wynik;
}

std::string dziesietny_tekst(double x) {
  char miejsce[400];  // the smallest number has 324 places and up to 17 digits
  return {miejsce,
          std::to_chars(miejsce, miejsce + sizeof miejsce, x, std::chars_format::fixed).ptr};
}

}  // namespace muravel
