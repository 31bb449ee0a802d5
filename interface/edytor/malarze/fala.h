// The waveform of one row, column by column straight into an image: a painter's path of the same
// shape takes hundreds of times as long.
#pragma once
#include <QColor>
#include <QImage>
#include <QPainter>
#include <functional>
#include <vector>

namespace muravel::interfejs {

// Calls f(first, past the last) for every stretch of columns that are alike.
template <class Kolumna, class Cecha, class F>
void odcinki(const std::vector<Kolumna>& kolumny, Cecha cecha, F f) {
  for (std::size_t i = 0, po; i < kolumny.size(); i = po) {
    po = i + 1;
    while (po < kolumny.size() && std::invoke(cecha, kolumny[po]) == std::invoke(cecha, kolumny[i]))
      ++po;
    f(i, po);
  }
}

// Lowest and highest peak of one column of device pixels, full scale at ±1.
struct SlupekFali {
  float dol = 0, gora = 0;
  enum Rodzaj : std::uint8_t { brak, dzwiek, cisza } rodzaj = brak;
};

struct WygladFali {
  QColor barwa;
  double srodek;     // y
  double amplituda;  // px of a full-scale peak
  double krycie = 1;
  enum Rodzaj : std::uint8_t { obrysowana, pelna } rodzaj = obrysowana;
};

// Draws the columns from x = `lewa` on. Filled lightly between the peaks and outlined 2 px wide, or
// just filled; silence is a thin line. Keep the object: its image is reused.
class Fala {
 public:
  void rysuj(QPainter& malarz, double lewa, const std::vector<SlupekFali>& slupki,
             const WygladFali& wyglad);

 private:
  QImage obraz_;
  std::vector<float> krawedzie_;
};

}  // namespace muravel::interfejs
