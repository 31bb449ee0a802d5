#pragma once
#include <cstddef>
#include <span>

namespace muravel {

// From the system's source for keys and secrets. A Blad when it has none.
void losowe_bajty(std::span<std::byte> miejsce);

}  // namespace muravel
