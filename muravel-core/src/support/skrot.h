// SHA-256 digests.
#pragma once
#include <array>
#include <cstddef>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

namespace muravel {

class Plik;

using Skrot = std::array<std::byte, 32>;

Skrot sha256(std::string_view bajty);
// Of a file's content, as 64 lowercase digits. A BladSystemu when it can't be read.
std::string sha256_pliku(const std::filesystem::path& sciezka);
std::string sha256_pliku(const Plik& plik);

// Two lowercase hexadecimal digits per byte.
std::string hex_male(std::span<const std::byte> bajty);

}  // namespace muravel
