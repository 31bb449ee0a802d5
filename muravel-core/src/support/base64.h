// Standard base64 with padding, for lists of numbers that run to tens of megabytes.
#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace muravel {

void dopisz_base64(std::string& tekst, std::span<const std::byte> bajty);

// How many bytes a text of this length and padding stands for.
std::size_t bajtow_w_base64(std::string_view zapis);
// False when the text has a foreign character, wrong padding or bits left over. `cel` has room for
// exactly the bytes that the text stands for.
bool z_base64(std::string_view zapis, std::span<std::byte> cel);

}  // namespace muravel
