// FastCut, the quick way to listen through an edit: twice the tempo inside long pieces, but every
// cut as it will sound. Times are seconds.
#pragma once
#include <algorithm>

namespace muravel {

// Playing that begins so shortly before the end of its piece keeps its tempo: nobody follows a
// change right after the start and another at the end.
inline constexpr double fastcut_za_pozno = 1.55;

// The tempo when so much of a piece has passed that lasts so long.
inline double tempo_fastcut(double minelo, double trwa) {
  if (trwa <= 2) return 1;
  const double s = std::clamp(std::min(trwa - minelo - 1, minelo - 0.18) / 0.55, 0.0, 1.0);
  return 1 + s * s * (3 - 2 * s);
}

}  // namespace muravel
