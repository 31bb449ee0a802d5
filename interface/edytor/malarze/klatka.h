// What one frame of the timeline shows, worked out once for all of its painters and for the
// pointer.
#pragma once
#include <optional>
#include <set>

#include "interface/edytor/malarze/uklad.h"
#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

// Room that opens or closes between pieces: those from `od` on stand so many seconds further right.
struct Rozsuniecie {
  int od = 0;
  double sekundy = 0;
  bool operator==(const Rozsuniecie&) const = default;
};

// Pieces that aren't in the row, and room that isn't theirs: what moves, the view tells.
struct UstawienieKlipow {
  std::set<int> wyjete;  // dragged: the others close up
  std::set<int> ukryte;  // keep their room, but fly to it
  std::vector<Rozsuniecie> rozsuniecia;
  bool operator==(const UstawienieKlipow&) const = default;
};

// The pieces on screen, in order. A little beyond the edges, for what reaches out of them.
std::vector<Widoczny> widoczneKlipy(const ListaFragmentow& segments, const WidokOsi& widok,
                                    double szerokosc, const UstawienieKlipow& ustawienie = {});

// So many pieces that each would be thinner than 3 px: one image shows them all.
inline bool gesta(double szerokosc, std::size_t widocznych) {
  return szerokosc < 3 * static_cast<double>(widocznych);
}

struct Krawedz {  // of a piece
  int klip;
  Strona strona;
  bool operator==(const Krawedz&) const = default;
};

}  // namespace muravel::interfejs
