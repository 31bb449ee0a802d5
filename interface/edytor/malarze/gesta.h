// The clip row when its pieces are too thin to be drawn one by one: for each column of pixels
// whether the edit has material there, how loud it is, and the join that needs a look the most.
#pragma once
#include <QPainter>
#include <span>

#include "interface/edytor/malarze/fala.h"
#include "interface/edytor/malarze/klatka.h"

namespace muravel::interfejs {

struct WierszKlipow {
  double gora, wysokosc;
  double srodek() const { return gora + wysokosc / 2; }
  double amplituda() const { return 0.3 * wysokosc; }  // of a full-scale peak
};

void malujGesta(QPainter& p, Fala& fala, const ModelEdytora& model,
                std::span<const Widoczny> widoczne, const WidokOsi& widok, double szerokosc,
                const WierszKlipow& wiersz, QColor akcent);

}  // namespace muravel::interfejs
