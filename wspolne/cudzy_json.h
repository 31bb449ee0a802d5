// Free-form JSON that comes from outside: from other programs, services and files that people edit.
#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

namespace muravel {

// Discarded when it isn't JSON, or nested so deeply that whoever walks through it by recursion
// would run out of stack.
template <class Json>
Json cudzy_json(std::string_view tekst) {
  constexpr int najglebiej = 128;
  struct ZaGleboki {};
  const auto pilnuj = [](int poziom, typename Json::parse_event_t, const Json&) {
    if (poziom > najglebiej) throw ZaGleboki();
    return true;
  };
  try {
    return Json::parse(tekst, pilnuj, /*allow_exceptions=*/false);
  } catch (const ZaGleboki&) {
    return Json(Json::value_t::discarded);
  }
}

}  // namespace muravel
