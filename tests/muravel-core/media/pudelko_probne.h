// Boxes of QuickTime and MP4 files, built by hand.
#pragma once
#include <concepts>
#include <string>
#include <string_view>

namespace muravel {

// The integer type of the argument sets the length, so callers cast first.
template <std::integral I>
std::string be(I liczba) {
  std::string bajty;
  // The highest byte goes first: 258 as 32 bits becomes 00 00 01 02.
  for (int i = sizeof liczba - 1; i >= 0; --i) bajty += static_cast<char>(liczba >> (8 * i));
  return bajty;
}

inline std::string be32(std::initializer_list<std::int64_t> liczby) {
  std::string bajty;
  for (const std::int64_t liczba : liczby) bajty += be(static_cast<std::uint32_t>(liczba));
  return bajty;
}

inline std::string pudelko(std::string_view typ, std::string_view tresc) {
  // The size counts its own four bytes and the type's four, so one byte of content gives 9.
  return be(static_cast<std::uint32_t>(8 + tresc.size())).append(typ).append(tresc);
}

}  // namespace muravel
