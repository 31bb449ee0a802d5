/*
 * Runs a model over a list longer than it can see, in overlapping windows, and merges the answers
 * into one matrix with a row for each entry. An entry's row is overwritten whenever a later window
 * has it nearer to its middle. An empty list returns before the model is run.
 */
#include "korund/oceny_oknami.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace muravel {

Macierz<float> ocen_oknami(std::size_t ile, std::size_t okno, std::size_t kolumn,
                           const PrzebiegOkna& przebieg) {
  Macierz<float> oceny(ile, kolumn);
  if (ile == 0) return oceny;
  okno = std::clamp<std::size_t>(okno, 1, ile);
  std::vector<double> odleglosci(ile, std::numeric_limits<double>::infinity());
  // The last window is pushed back to end with the list, so it may overlap more. For 9 entries and
  // a window of 4 they are [0, 4), [2, 6), [4, 8) and [5, 9). The step is at least 1, or a window
  // of one entry would never move on.
  for (std::size_t ku = okno;; ku = std::min(ku + std::max<std::size_t>(okno / 2, 1), ile)) {
    const std::size_t od = ku - okno;
    try {
      const WyjsciaModelu wyjscia = przebieg(od, ku);
      const std::span<const float> p = wyjscia.wez("p").f32();
      if (p.size() / kolumn != okno)
        throw Blad(fmt::format("okno [{}, {}): sieć oddała {} wierszy", od, ku, p.size() / kolumn));
      sprawdz_skonczone("p", p);
      const double srodek = double(od + ku - 1) / 2;
      for (std::size_t i = od; i < ku; ++i) {
        const double odleglosc = std::abs(double(i) - srodek);
        // On a tie the earlier window keeps the entry: with windows of 5, entry 3 is 1 away from
        // both middles, 2 and 4.
        if (odleglosc >= odleglosci[i]) continue;
        odleglosci[i] = odleglosc;
        std::ranges::copy(p.subspan((i - od) * kolumn, kolumn), oceny.wiersz(i).begin());
      }
    } catch (const BladOnnx& blad) {
      throw Blad(fmt::format("ONNX Runtime: {}", blad.what()));
    }
    if (ku == ile) return oceny;
  }
}

}  // namespace muravel
