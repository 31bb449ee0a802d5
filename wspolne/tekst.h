// Texts are UTF-8 everywhere. What comes from outside is checked or mended here.
#pragma once
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

namespace muravel {

bool jest_utf8(std::string_view bajty);

// Every invalid sequence becomes U+FFFD.
std::string stratnie_utf8(std::string_view bajty);

// A path as people read it, and its last component ("" when it has none).
std::string tekst_sciezki(const std::filesystem::path& sciezka);
std::string nazwa_pliku(const std::filesystem::path& sciezka);

// As much of a file's name as leaves room for an ending: file systems take 255 bytes.
std::string_view poczatek_nazwy(std::string_view nazwa);

// With small letters for the capitals of ASCII; other characters stay.
std::string male_ascii(std::string_view tekst);

// With the arguments in place of {0}, {1}, … in one pass: what one says is no placeholder.
std::string wypelniony(std::string_view szablon, std::span<const std::string> argumenty);

// Without the white space at both ends (ASCII).
std::string_view przyciety(std::string_view tekst);

// Takes the text up to a mark off the front, and the mark with it; without one, all of it.
std::string_view oderwij(std::string_view& tekst, std::string_view znak);

// As addresses hold it: every byte as "%C5", but for letters, digits and those of `wprost`.
std::string w_adresie(std::string_view bajty, std::string_view wprost);

}  // namespace muravel
