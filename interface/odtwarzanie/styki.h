// An edit as a player's list: near its joints, where one piece fades into the next, it plays a
// small file that the core has written; between them the recording's own sound.
#pragma once
#include <string>
#include <vector>

#include "wspolne/rekordy.h"

namespace muravel::interfejs {

class Styki {
 public:
  Styki(const std::vector<Seg>& fragmenty, std::uint32_t czestotliwosc);

  // What the core joins: only what sounds near the joints.
  const std::vector<Seg>& sklejane() const { return sklejane_; }

  // The whole edit, from the core's list of what it has joined and the recording's sound. Empty
  // when the core has left some of it out: it lies behind the recording's end.
  std::string lista(const std::string& sklejone, const std::string& nagranie) const;

 private:
  struct Wpis {
    std::int64_t od, ile;        // samples
    std::int64_t sklejany = -1;  // which of them, from whose start `od` counts; else the recording
  };
  void dodaj(Seg sklejany, std::int64_t pomin = 0);

  std::vector<Seg> sklejane_;
  std::vector<Wpis> wpisy_;
  double czestotliwosc_;
};

// One line of such a list.
std::string wpisListy(const std::string& plik, double od, double ile);

}  // namespace muravel::interfejs
