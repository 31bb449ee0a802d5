// A shape that is drawn many times a frame, at one height and any width: painted once, then copied.
#pragma once
#include <QImage>
#include <QPainter>
#include <functional>
#include <map>

#include "interface/edytor/malarze/uklad.h"

namespace muravel::interfejs {

class Stempel {
 public:
  // Paints the shape. It may reach `margines` beyond the plate, and must look the same in every
  // column between its corners.
  using Rysunek = std::function<void(QPainter&, const Kafel&)>;
  explicit Stempel(Rysunek rysunek, double margines = 1)
      : rysunek_(std::move(rysunek)), margines_(margines) {}

  void odbij(QPainter& malarz, const Kafel& kafel);

 private:
  Rysunek rysunek_;
  double margines_;
  double skala_ = 0, gora_ = 0, wysokosc_ = 0;   // of the copies
  std::map<std::pair<int, int>, QImage> wzory_;  // by where the plate begins and how wide it is
};

}  // namespace muravel::interfejs
