#pragma once
#include <cstdint>
#include <optional>

namespace muravel {

struct PamiecProcesu {
  std::uint64_t teraz = 0, szczyt = 0;  // bytes
};

// What this process takes of the machine's memory; nothing when the system doesn't tell.
std::optional<PamiecProcesu> pamiec_procesu();

// Gives what was freed back to the system; otherwise much of it waits for this process alone.
// Takes some hundredths of a second.
void oddaj_wolna_pamiec();

}  // namespace muravel
