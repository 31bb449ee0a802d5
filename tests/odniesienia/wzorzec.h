// What the independent references found, for tests to compare with. README.md beside this file
// says what each fixture holds.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>
#include <vector>

#include "wspolne/pola.h"

namespace muravel {

// Records in fixtures have only the fields that their case needs.
template <Rekord R>
void from_json(const nlohmann::json& json, R& rekord) {
  std::size_t i = 0;
  dla_pol<R>([&](auto pole) {
    using T = std::decay_t<decltype(rekord.*pole.czlon)>;
    if constexpr (Krotka<R>)
      rekord.*pole.czlon = json[i++].template get<T>();
    else if constexpr (!jest_opcja<T>)
      rekord.*pole.czlon = json.value(std::string(pole.klucz), T());
  });
}

// The cases of wzorce/<nazwa>.json.
nlohmann::json wzorzec(std::string_view nazwa);

// The sound that a recipe stands for; przepisy.py explains recipes and makes the same samples.
std::vector<float> sygnal(const nlohmann::json& przepis);

// One value per frame from pairs of a value and how many frames it lasts.
std::vector<float> ramki(const nlohmann::json& biegi);

}  // namespace muravel
