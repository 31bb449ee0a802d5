// The editor as it is, to be brought back after a test has changed it. Cameras, volumes, the
// transcript's panel and the window stay as the test leaves them.
#pragma once
#include "interface/benche/stanowisko.h"

namespace muravel::interfejs {

class Migawka {
 public:
  explicit Migawka(const ModelEdytora& m);

  void przywroc(Stanowisko& s) const;        // all of it
  void przywrocMontaz(Stanowisko& s) const;  // the edit alone

 private:
  StanMontazu montaz_;
  Historia::Stosy stosy_;
  Liczniki liczniki_;
  Widok::Polozenie widok_;
  double szerokosc_, glowica_;
  std::optional<int> wybrany_;
  Strona strona_;
};

}  // namespace muravel::interfejs
