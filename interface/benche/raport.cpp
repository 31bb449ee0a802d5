/*
 * Prints report lines, each flushed as soon as it is written, and turns measured numbers into the
 * figures they show.
 */
#include "interface/benche/raport.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>

#include "wspolne/liczby.h"

namespace muravel::interfejs {

void linia(const std::string& tekst) {
  fmt::print("{}\n", tekst);
  std::fflush(stdout);
}

double kwantyl(std::vector<double> wartosci, double czesc) {
  if (wartosci.empty()) return std::numeric_limits<double>::quiet_NaN();
  std::ranges::sort(wartosci);
  const auto ile = wartosci.size();
  // Four values at 0.5 give index 2, the third smallest; at 1 the index would be 4, so the cap
  // picks the last, the maximum.
  return wartosci[std::min(ile - 1, static_cast<std::size_t>(static_cast<double>(ile) * czesc))];
}

std::string prosta(double x) {
  std::string tekst = dziesietny_tekst(x);
  return x == std::trunc(x) && tekst.find('.') == std::string::npos ? tekst + ".0" : tekst;
}

std::string ms(double x) { return std::isnan(x) ? "NaN" : fmt::format("{:.2f}", x); }

}  // namespace muravel::interfejs
