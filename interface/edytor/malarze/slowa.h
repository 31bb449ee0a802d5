// The words above the clips, and the ruler above them.
#pragma once
#include <span>
#include <unordered_map>

#include "interface/edytor/malarze/klatka.h"
#include "interface/malarze/typo.h"

namespace muravel::interfejs {

class SlowaILinijka {
 public:
  // Nothing is written on the last `zajete` pixels.
  void maluj(QPainter& p, const Nagranie& nagranie, const ListaFragmentow& segments,
             std::span<const Widoczny> widoczne, const WidokOsi& widok, double szerokosc,
             double zajete);

 private:
  void slowa(QPainter& p, const Nagranie& nagranie, const ListaFragmentow& segments,
             std::span<const Widoczny> widoczne, const WidokOsi& widok, double szerokosc);
  void linijka(QPainter& p, const std::optional<SiatkaKlatek>& siatka, const WidokOsi& widok,
               double szerokosc);

  std::unordered_map<int, Tekst> slowa_;  // shaped once: that takes longer than drawing
  const Nagranie* czyje_ = nullptr;
};

// Seconds between the ruler's labels.
double krokLinijki(double pps);
// What a mark says: no two neighbours alike.
QString opisKreski(double czas, double krok, double pps);

}  // namespace muravel::interfejs
