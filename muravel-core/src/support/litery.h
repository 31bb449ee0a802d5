#pragma once
#include <string>
#include <string_view>

namespace muravel {

// In lower case, by Unicode's rules for no language in particular.
std::string male_litery(std::string_view tekst);

}  // namespace muravel
