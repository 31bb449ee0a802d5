// The machine's graphics cards.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace muravel {

struct KartaGraficzna {
  std::string opis;
  std::uint64_t pamiec = 0;  // dedicated to it, in bytes
  std::uint32_t poziom = 0;  // highest Direct3D 12 feature level: 0xc200 is 12.2, 0 is none
  std::uint32_t indeks = 0;  // its place in the system's list, which also counts software adapters

  friend bool operator==(const KartaGraficzna&, const KartaGraficzna&) = default;
};

// In the system's order, without software adapters. Looked up anew every time; empty where models
// can't run on a card.
std::vector<KartaGraficzna> wylicz_karty();

}  // namespace muravel
