// Sends the packages that wait (paczka.h) to the maker's service. What was interrupted goes on from
// where the service has it.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace muravel {

struct WynikKolejki {
  std::uint32_t wyslane = 0, czekajace = 0;  // packages
  std::optional<std::string> komunikat;      // why some still wait: an English template
  std::vector<std::string> argumenty;        // for its {0} and {1}
};

// The oldest package first; the first that fails ends the run and stays. `postep` is told the share
// of the current package, and ends the run with false. A Blad when nothing can be sent at all.
WynikKolejki wyslij_kolejke(const std::function<bool(double)>& postep);

// Deletes what waits. What is being sent or packed ends first: by itself, or because the consent to
// it was taken back (zgoda.h).
void oproznij_kolejke();

}  // namespace muravel
