// Pieces that leave the timeline, come back to it or land in a new place: shown on their way, so
// that everybody sees what went where. Found by comparing the edit before and after.
#pragma once
#include "interface/edytor/malarze/malarz_osi.h"

namespace muravel::interfejs {

class RuchyKlipow {
 public:
  // Times are those of `teraz()`.
  void zmienily(const ListaFragmentow& przed, const ListaFragmentow& po, double kiedy);
  void przeniesione(const ListaFragmentow& segments, int od, int ile, double kiedy);

  bool trwaja(double kiedy) const;
  void dodajDo(ChwilaOsi& chwila, double wysokoscKlipow, double kiedy) const;

 private:
  enum class Jak { spada, wraca, laduje };
  struct Lot {
    Jak jak;
    int numer;  // of its place, in the edit as it is now; -1 when it has left
    Seg seg;
    double od, dokad;  // edited seconds
    double start;
    double postep(double kiedy) const;
  };
  struct Zapadanie {  // the gap closes, or opens
    int od;
    double sekundy, start;
    double ile(double kiedy) const;
  };

  std::vector<Lot> loty_;
  std::optional<Zapadanie> zapadanie_;
};

}  // namespace muravel::interfejs
