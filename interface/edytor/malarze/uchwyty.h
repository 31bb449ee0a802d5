// Which edge of a piece the pointer holds. Edges reach into their pieces as far as the word there
// is wide, but the middle of a piece stays free for moving it.
#pragma once
#include <unordered_map>

#include "interface/edytor/malarze/klatka.h"

namespace muravel::interfejs {

class Uchwyty {
 public:
  static constexpr double srodek = 10;  // px of a piece that belong to neither of its edges

  explicit Uchwyty(const ModelEdytora& model) : model_(model) {}

  std::optional<Krawedz> pod(double x, const WidokOsi& widok, bool moznaPrzenosic);

 private:
  double zasiegSlowa(int i, Strona strona, double pps);

  const ModelEdytora& model_;
  std::unordered_map<int, double> szerokosci_;  // of words, px
};

}  // namespace muravel::interfejs
