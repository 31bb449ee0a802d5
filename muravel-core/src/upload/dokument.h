// Documents that are signed: the same content always gives the same text. Costs compile time: for
// implementation files only.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

#include "wspolne/pola.h"

namespace muravel {

enum class Uklad { zwarty, w_wierszach };  // without white space; a line for every element

// With the keys of objects sorted, byte by byte.
std::string tekst_kanoniczny(const nlohmann::json& wartosc, Uklad uklad);

// Anything but a readable object gives nothing.
std::optional<nlohmann::json> wczytaj_obiekt(std::string_view tekst);

template <Rekord R>
nlohmann::json obiekt(const R& rekord) {
  nlohmann::json wynik;
  dla_pol<R>([&](const auto& pole) { wynik[std::string(pole.klucz)] = rekord.*pole.czlon; });
  return wynik;
}

}  // namespace muravel
