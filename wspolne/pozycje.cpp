/*
 * Puts sample ranges in order and merges them within the same vector.
 */
#include "wspolne/pozycje.h"

namespace muravel {

std::vector<ZakresProbek> scalone(std::vector<ZakresProbek> zakresy) {
  std::erase_if(zakresy, [](const ZakresProbek& zakres) { return zakres.pusty(); });
  std::sort(zakresy.begin(), zakresy.end());
  std::size_t gotowe = 0;
  for (const ZakresProbek& zakres : zakresy) {
    // With <= touching ranges join as well: [0, 5) and [5, 8) become [0, 8). Writing never
    // overtakes reading.
    if (gotowe > 0 && zakres.poczatek <= zakresy[gotowe - 1].koniec)
      zakresy[gotowe - 1].koniec = std::max(zakresy[gotowe - 1].koniec, zakres.koniec);
    else
      zakresy[gotowe++] = zakres;
  }
  zakresy.resize(gotowe);
  return zakresy;
}

}  // namespace muravel
