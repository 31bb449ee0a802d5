// What a pressed button does on the timeline until it is released. One object is one gesture;
// moving the pointer, or holding it still, can turn it into another one.
#pragma once
#include <memory>

#include "interface/edytor/os/os.h"

namespace muravel::interfejs {

class Gest {
 public:
  virtual ~Gest() = default;

  virtual std::unique_ptr<Gest> ruch(const Wskaznik&) { return nullptr; }  // null: it stays
  virtual std::unique_ptr<Gest> przytrzymany() { return nullptr; }
  virtual void pusc(const Wskaznik&) {}
  virtual void przerwij() {}  // leaves the edit as it was
};

// The playhead follows the pointer, `przesuniecie` seconds from it.
std::unique_ptr<Gest> przewijanie(Os& os, double x, double przesuniecie);
// An edge, once the pointer has moved; until then a click.
std::unique_ptr<Gest> ciagnieciaKrawedzi(Os& os, Krawedz krawedz, QPointF od);
// A click, or scrubbing once the pointer has moved.
std::unique_ptr<Gest> klikniecie(Os& os, QPointF od);
// The same, but held still it takes these clips along.
std::unique_ptr<Gest> czekanieNaChwyt(Os& os, std::vector<int> klipy, QPointF od);

}  // namespace muravel::interfejs
