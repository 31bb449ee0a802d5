/*
 * Turns pixel positions and heights into plates, runs of narrow clips and lanes. The functions
 * keep no state; `pasKamery` borrows its height from `pasyOsi`, so that camera lanes follow the
 * audio lanes within their own limits.
 */
#include "interface/edytor/malarze/uklad.h"

#include <algorithm>
#include <cmath>

namespace muravel::interfejs {

Kafel kafelKlipu(double x0, double x1, double gora, double wysokosc) {
  // 10.3 to 50.1 becomes a plate from 12.5 to 48.
  const double lewa = std::round(2 * x0) / 2 + 2, prawa = std::round(2 * x1) / 2 - 2;
  const double szerokosc = std::max(2.0, prawa - lewa);
  return {{lewa, gora, szerokosc, wysokosc}, std::min(13.0, szerokosc / 2)};
}

std::vector<Przebieg> biegiWaskich(std::span<const Widoczny> widoczne) {
  const auto waski = [&](std::size_t i) { return widoczne[i].x1 - widoczne[i].x0 < 3; };
  std::vector<Przebieg> biegi;
  for (std::size_t i = 0; i < widoczne.size();) {
    std::size_t po = i + 1;
    // A wide clip is a run by itself, so the runs cover each entry once, in order.
    while (waski(i) && po < widoczne.size() && waski(po) &&
           std::abs(widoczne[po].x0 - widoczne[po - 1].x1) < 0.5)
      ++po;
    biegi.push_back({i, po});
    i = po;
  }
  return biegi;
}

UkladPasow pasyOsi(int ile, double wysokosc, double gora, double przewin) {
  if (ile < 1) return {wysokosc, 0, gora + wysokosc, {}};
  const double obszar = std::min(0.5 * wysokosc, 76.0 * ile);
  // Four lanes in 200 px share 100: 21 each is raised to 30, which leaves 36 px to scroll.
  const double pas = std::max(30.0, (obszar - 4 * ile) / ile);
  UkladPasow uklad{wysokosc - obszar,
                   std::max(0.0, ile * (pas + 4) - obszar),
                   gora + (wysokosc - obszar) + 4,
                   {}};
  const double s = std::max(0.0, std::min(przewin, uklad.maxPrzewin));
  for (int i = 0; i < ile; ++i) uklad.pasy.push_back({uklad.goraPasow - s + i * (pas + 4), pas});
  return uklad;
}

double pasKamery(int kamer, int pasow, double wysokoscWidoku) {
  if (kamer < 2) return 0;
  // Zero lanes must not get to `pasy[0]`: `pasyOsi` returns none then.
  const double pas =
      pasow < 1 ? 40 : pasyOsi(pasow, wysokoscWidoku - pasmo_linijki - pod_osia).pasy[0].wysokosc;
  return std::clamp(pas, kamer < 4 ? 34.0 : 28.0, 64.0);
}

}  // namespace muravel::interfejs
