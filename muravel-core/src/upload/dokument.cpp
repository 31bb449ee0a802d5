#include "upload/dokument.h"

#include <cmath>
#include <utility>

#include "support/json.h"
#include "wspolne/cudzy_json.h"

namespace muravel {
namespace {

using nlohmann::json;

// Every element on a line of its own where `wiersz` holds a line break and the indent; else without
// any white space. The library's own writer doesn't always find the shortest digits of a number.
void dopisz(std::string& tekst, const json& wartosc, const std::string& wiersz = {}) {
  if (wartosc.is_number_float()) {
    const double liczba = wartosc;
    tekst += std::isfinite(liczba) ? do_json(liczba) : "null";
  } else if (wartosc.is_string()) {
    tekst += do_json(wartosc.get<std::string>());
  } else if (wartosc.empty() || !wartosc.is_structured()) {
    tekst += wartosc.dump();
  } else {
    const std::string wewnatrz = wiersz.empty() ? wiersz : wiersz + "  ";
    char przed = wartosc.is_array() ? '[' : '{';
    for (const auto& [klucz, element] : wartosc.items()) {
      tekst += std::exchange(przed, ',') + wewnatrz;
      if (wartosc.is_object()) tekst += do_json(klucz) + (wiersz.empty() ? ":" : ": ");
      dopisz(tekst, element, wewnatrz);
    }
    tekst += wiersz + (wartosc.is_array() ? ']' : '}');
  }
}

}  // namespace

std::string tekst_kanoniczny(const json& wartosc, Uklad uklad) {
  std::string tekst;
  dopisz(tekst, wartosc, uklad == Uklad::w_wierszach ? "\n" : "");
  return tekst;
}

std::optional<json> wczytaj_obiekt(std::string_view tekst) {
  json wartosc = cudzy_json<json>(tekst);
  return wartosc.is_object() ? std::optional(std::move(wartosc)) : std::nullopt;
}

}  // namespace muravel
