// The words above the clips, and the ruler above them.
#pragma once
#include <span>
#include <unordered_map>

#include "interface/edytor/malarze/klatka.h"
#include "interface/malarze/typo.h"

namespace muravel::interfejs {

class SlowaILinijka {
 public:
  explicit SlowaILinijka(const ModelEdytora& model) : model_(model) {}

  // Nothing is written on the last `zajete` pixels.
  void maluj(QPainter& p, std::span<const Widoczny> widoczne, const WidokOsi& widok,
             double szerokosc, double zajete);

 private:
  void slowa(QPainter& p, std::span<const Widoczny> widoczne, const WidokOsi& widok,
             double szerokosc);
  void linijka(QPainter& p, const WidokOsi& widok, double szerokosc);

  const ModelEdytora& model_;
  std::unordered_map<int, Tekst> slowa_;  // shaped once: that takes longer than drawing
};

// Seconds between the ruler's labels.
double krokLinijki(double pps);
// What a mark says: no two neighbours alike.
QString opisKreski(double czas, double krok, double pps);

}  // namespace muravel::interfejs
