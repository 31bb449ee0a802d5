// What the keys of the user's keyboard type.
#pragma once
#include <cstdint>
#include <optional>

namespace muravel {

// The character that a key types without Shift, on the layout that typed `symbol` with it. Both
// numbers are the window system's. Nothing: it doesn't know.
std::optional<char32_t> znak_bez_shiftu(std::uint32_t klawisz, std::uint32_t symbol);

}  // namespace muravel
