// The version of the program, as users, updates and reports know it.
#pragma once
#include <string>
#include <string_view>

namespace muravel {

inline constexpr std::string_view wersja_programu = "1.3.2w-beta";
inline constexpr int numer_wydania = 24;  // grows with every release

inline std::string pelna_wersja() {  // "1.3.2w-beta (24)"
  return std::string(wersja_programu) + " (" + std::to_string(numer_wydania) + ")";
}

}  // namespace muravel
