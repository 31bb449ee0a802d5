// Whether a recording is there.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace muravel {

// Opens it for a moment. A BladBiblioteki says what is wrong, and names it.
std::filesystem::path otwieralne(const std::optional<std::string>& sciezka, std::string_view nazwa);

}  // namespace muravel
