// Texts by their characters, for rules that reach beyond ASCII.
#pragma once
#include <string>
#include <string_view>

namespace muravel {

std::u32string znaki(std::string_view utf8);
std::string utf8(std::u32string_view znaki);

std::string male_litery(std::string_view utf8);  // in every script, without a language's own rules
bool alfanumeryczny(char32_t znak);              // a letter or a number of any script

}  // namespace muravel
