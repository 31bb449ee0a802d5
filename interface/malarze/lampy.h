// The window's background: two coloured lamps outside its corners. Their light fades so slowly that
// plain gradients show as rings; here the levels are dithered.
#pragma once
#include <QColor>
#include <QImage>
#include <vector>

namespace muravel::interfejs {

class Lampy {
 public:
  QImage obraz(QSize piksele, QColor kolor);  // another colour of the same size takes a tenth

 private:
  void oswietl(QSize piksele);

  QSize rozmiar_;
  std::vector<float> swiatlo_;  // how much of the lamps' colour each pixel of `rozmiar_` takes
};

}  // namespace muravel::interfejs
