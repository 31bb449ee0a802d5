#include "interface/edytor/malarze/klatka.h"

namespace muravel::interfejs {

std::vector<Widoczny> widoczneKlipy(const ListaFragmentow& segments, const WidokOsi& widok,
                                    double szerokosc, const UstawienieKlipow& ustawienie) {
  std::vector<Widoczny> widoczne;
  // Whoever moves can shift all that follow; standing still, the walk begins where the view does.
  const bool stoi = ustawienie.wyjete.empty() && ustawienie.rozsuniecia.empty();
  int i = stoi ? std::min(segments.fragmentDo(std::max(0.0, widok.czas(-16))), segments.size()) : 0;
  if (stoi && i > 0) --i;  // a border belongs to the piece after it
  double start = segments.startKlipu(i);
  for (; i < segments.size(); ++i) {
    if (ustawienie.wyjete.contains(i)) continue;
    double przesuniety = start;
    for (const Rozsuniecie& r : ustawienie.rozsuniecia)
      if (i >= r.od) przesuniety += r.sekundy;
    start += segments.dlugoscKlipu(i);
    const double x0 = widok.x(przesuniety);
    const double x1 = widok.x(przesuniety + segments.dlugoscKlipu(i));
    if (stoi && x0 > szerokosc + 16) break;
    if (x1 >= -16 && x0 <= szerokosc + 16 && !ustawienie.ukryte.contains(i))
      widoczne.push_back({i, x0, x1});
  }
  return widoczne;
}

}  // namespace muravel::interfejs
