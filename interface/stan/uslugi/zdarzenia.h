// What the maker learns of analyses and of the computers that run them, where users agreed to it:
// lengths, times and devices, never a name. Nobody waits for these messages, and one that fails is
// lost.
#pragma once
#include <optional>
#include <string>

#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

Json opisWykonania();  // on what models run now

struct ZdarzenieAnalizy {
  std::optional<std::string> model;
  std::string tryb;
  double sekund = 0;  // of recordings
  double trwalo = 0;  // seconds
  Json wykonanie;     // opisWykonania, from before
  bool kartaZawiodla = false;
};
void zglosAnalize(ZdarzenieAnalizy analiza);

void zglosSprzet();                  // the computer; once in a process
void zglosDobor(std::string powod);  // the measured choice between processor and graphics card

}  // namespace muravel::interfejs
