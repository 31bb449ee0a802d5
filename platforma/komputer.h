// What the operating system says about the computer.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace muravel {

struct FaktySystemu {
  // Three values that only Windows has, as its registry keeps them: "22631", "23H2", 4602.
  std::optional<std::string> kompilacja, wydanie;
  std::optional<std::uint32_t> poprawka;

  std::optional<std::string> procesor;
  std::optional<std::uint64_t> pamiec;  // bytes
};

FaktySystemu fakty_systemu();

// The same for as long as the system isn't installed anew; empty when it has none.
std::string numer_instalacji_systemu();

}  // namespace muravel
