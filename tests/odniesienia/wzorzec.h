// What the independent references found, for tests to compare with. README.md beside this file
// says what each fixture holds.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>
#include <vector>

namespace muravel {

// The cases of wzorce/<nazwa>.json.
nlohmann::json wzorzec(std::string_view nazwa);

// The sound that a recipe stands for; przepisy.py explains recipes and makes the same samples.
std::vector<float> sygnal(const nlohmann::json& przepis);

// One value per frame from pairs of a value and how many frames it lasts.
std::vector<float> ramki(const nlohmann::json& biegi);

}  // namespace muravel
