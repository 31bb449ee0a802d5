// Texts are UTF-8 everywhere. What comes from outside is checked or mended here.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace muravel {

// Length of the longest prefix that is valid UTF-8; the whole size when the text is.
std::size_t poprawny_przedrostek(std::string_view bajty);
inline bool jest_utf8(std::string_view bajty) {
  return poprawny_przedrostek(bajty) == bajty.size();
}

// Every invalid sequence becomes U+FFFD.
std::string stratnie_utf8(std::string_view bajty);

// A path as people read it, and its last component ("" when it has none).
std::string tekst_sciezki(const std::filesystem::path& sciezka);
std::string nazwa_pliku(const std::filesystem::path& sciezka);

// With small letters for the capitals of ASCII; other characters stay.
std::string male_ascii(std::string_view tekst);

// Without the white space at both ends (ASCII).
std::string_view przyciety(std::string_view tekst);

}  // namespace muravel
