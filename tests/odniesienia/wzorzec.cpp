/*
 * Reads fixtures and rebuilds from their short descriptions the sounds and per-frame values that
 * tests compare with. Tones and noises are summed as doubles and rounded to float once, at the
 * end.
 */
#include "odniesienia/wzorzec.h"

#include <fmt/format.h>

#include <cmath>
#include <cstdint>
#include <fstream>
#include <numbers>

namespace muravel {

nlohmann::json wzorzec(std::string_view nazwa) {
  std::ifstream plik(fmt::format("{}/{}.json", KATALOG_WZORCOW, nazwa));
  return nlohmann::json::parse(plik);
}

std::vector<float> sygnal(const nlohmann::json& przepis) {
  if (przepis.is_array()) return przepis.get<std::vector<float>>();

  std::vector<double> suma(przepis["probek"].get<std::size_t>());
  const double czestotliwosc = przepis["czestotliwosc"];
  for (const auto& skladnik : przepis["skladniki"]) {
    const double glosnosc = skladnik["glosnosc"];
    // Both limits are sample indices, the second one exclusive; without them a component fills the
    // whole sound.
    const std::size_t od = skladnik.value("od", std::size_t{0});
    const std::size_t koniec = skladnik.value("do", suma.size());
    if (skladnik.contains("ton")) {
      const double predkosc = 2 * std::numbers::pi * skladnik["ton"].get<double>();
      for (std::size_t i = od; i < koniec; ++i)
        suma[i] += glosnosc * std::sin(predkosc * static_cast<double>(i) / czestotliwosc + 1);
    } else {
      std::uint32_t x = skladnik["szum"];
      for (std::size_t i = od; i < koniec; ++i) {
        // Wraps at 32 bits, and the next line maps that range to -1 up to just below 1: from seed
        // 0 the first x is 1013904223, which gives about -0.528.
        x = 1664525 * x + 1013904223;
        suma[i] += glosnosc * (x / 2147483648.0 - 1);
      }
    }
  }
  return {suma.begin(), suma.end()};
}

std::vector<float> ramki(const nlohmann::json& biegi) {
  std::vector<float> wynik;
  // [[0.5, 3], [1, 2]] becomes 0.5, 0.5, 0.5, 1, 1.
  for (const auto& bieg : biegi) wynik.insert(wynik.end(), bieg[1].get<std::size_t>(), bieg[0]);
  return wynik;
}

}  // namespace muravel
