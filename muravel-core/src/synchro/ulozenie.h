// Places the recordings of one shoot on a common timeline, by their sound.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "synchro/koperta.h"

namespace muravel {

struct NagranieDoUlozenia {
  std::string klucz;
  KopertaAtakow koperta;
  bool bez_obrazu = false;  // a sound recorder
};

// The recording's own time t is przesuniecie + skala_czasu·t of the common timeline.
struct Polozenie {
  double przesuniecie = 0;  // seconds
  double skala_czasu = 1;
  std::uint64_t zgodnych = 0;  // windows that agree on it
  std::string przez;           // the recording that it was placed by; empty for the reference
  std::vector<std::pair<std::string, double>> niezgodne;  // who places it elsewhere, by how many ms
};

struct Ulozenie {
  std::string odniesienie;  // the common timeline is this recording's own time
  std::map<std::string, Polozenie> ulozone;
  std::vector<std::string> nieulozone;
};

// One recording after another, always the one that those already placed agree on best. Estimates
// within `tolerancja` seconds agree. `postep` is told the share placed, 0 to 1.
Ulozenie uloz_nagrania(const std::vector<NagranieDoUlozenia>& nagrania, double tolerancja,
                       const std::function<void(double)>& postep);

}  // namespace muravel
