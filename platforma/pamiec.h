#pragma once
#include <cstdint>
#include <optional>

namespace muravel {

struct PamiecProcesu {
  std::uint64_t teraz = 0, szczyt = 0;  // bytes
};

// What this process takes of the machine's memory; nothing when the system doesn't tell.
std::optional<PamiecProcesu> pamiec_procesu();

}  // namespace muravel
