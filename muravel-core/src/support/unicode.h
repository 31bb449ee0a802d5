// Texts by their characters, for rules that reach beyond ASCII.
#pragma once
#include <string>
#include <string_view>

namespace muravel {

std::u32string znaki(std::string_view utf8);
std::string utf8(std::u32string_view znaki);

std::string male_litery(std::string_view utf8);  // in every script, without a language's own rules

// Without the white space at both ends.
std::u32string_view bez_odstepow(std::u32string_view znaki);

enum class RodzajZnaku { litera, liczba, odstep, inny };
RodzajZnaku rodzaj_znaku(char32_t znak);  // in any script
inline bool alfanumeryczny(char32_t znak) {
  const RodzajZnaku rodzaj = rodzaj_znaku(znak);
  return rodzaj == RodzajZnaku::litera || rodzaj == RodzajZnaku::liczba;
}

}  // namespace muravel
