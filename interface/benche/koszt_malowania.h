// How long a widget takes to paint: work of this thread, whatever else the machine does.
#pragma once
#include <vector>

class QWidget;

namespace muravel::interfejs {

struct KosztMalowania {  // ms
  double paint = 0;      // working out what to draw, its own cached images included
  double raster = 0;     // drawing that
  double razem() const { return paint + raster; }
};

// Of the widget alone, without its children.
KosztMalowania zmierzMalowanie(QWidget& widzet);

// The middle ones of several.
KosztMalowania mediany(const std::vector<KosztMalowania>& koszty);

}  // namespace muravel::interfejs
