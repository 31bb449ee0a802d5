// Upright marks that are all equally tall. They are mixed in one row of pixels, which is copied
// downwards: Qt shares each tall rectangle out among threads and waits for them, which for hundreds
// of marks takes longer than a frame.
#pragma once
#include <QColor>
#include <QImage>
#include <QPainter>

namespace muravel::interfejs {

class Kreski {
 public:
  // They lie between x = 0 and `szerokosc`, on whatever `malarz` paints.
  void zacznij(const QPainter& malarz, double szerokosc);
  void dodaj(double lewa, double prawa, QColor barwa);  // above those before
  void maluj(QPainter& malarz, double gora, double dol);

 private:
  QImage wzor_;  // some rows, all alike
  double skala_ = 1;
  int pikseli_ = 0;
};

}  // namespace muravel::interfejs
