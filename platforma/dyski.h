// The drive that a folder lies on.
#pragma once
#include <cstdint>
#include <filesystem>

namespace muravel {

// Bytes that the caller can still fill; of the nearest folder that exists. 0 when unknown.
std::uint64_t wolne_miejsce(const std::filesystem::path& sciezka);

// Whether both exist and lie on one drive.
bool na_jednym_dysku(const std::filesystem::path& a, const std::filesystem::path& b);

enum class RodzajDysku { zwykly, wymienny, sieciowy };
RodzajDysku rodzaj_dysku(const std::filesystem::path& sciezka);

}  // namespace muravel
