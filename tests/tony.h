// Sound for the models of tests/modele.py: they hear pure tones as words.
#pragma once
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

namespace muravel {

// What a tone says, by its frequency in Hz.
enum class Ton {
  tak = 500,
  nie = 800,
  dobrze = 1100,
  moze = 1400,
  potem = 1700,
  dom = 2000,
  jeszcze = 2300,
  licznik = 2600,  // "raz", then "dwa", then "trzy"; Korund's decoder can't stop saying "raz"
  okay = 2900,     // only Korund knows it, as a word of English
  wdech = 3200,    // only Korund: "(inhale)"
  uff = 3500,      // only Korund; its decoder overlooks it among other words
};

struct Nuta {
  double kiedy;  // seconds
  Ton ton;
};

inline constexpr double trwanie_nuty = 0.24;

inline std::vector<float> zagraj(const std::vector<Nuta>& nuty, double trwanie,
                                 std::uint32_t czestotliwosc = 16000) {
  std::vector<float> probki(std::size_t(trwanie * czestotliwosc));
  for (const auto& [kiedy, ton] : nuty) {
    const auto od = std::size_t(kiedy * czestotliwosc);
    const double krok = 2 * std::numbers::pi * int(ton) / czestotliwosc;
    for (std::size_t i = 0; i < std::size_t(trwanie_nuty * czestotliwosc); ++i)
      probki.at(od + i) = float(0.5 * std::sin(krok * double(i)));
  }
  return probki;
}

}  // namespace muravel
