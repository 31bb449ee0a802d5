// Diagnostic lines on standard error. Writing one never fails: a closed console mustn't stop the
// work.
#pragma once
#include <fmt/format.h>

#include <string_view>
#include <utility>

namespace muravel {

void zapisz_w_dzienniku(std::string_view linia) noexcept;

template <class... T>
void dziennik(fmt::format_string<T...> szablon, T&&... wartosci) noexcept {
  try {
    zapisz_w_dzienniku(fmt::format(szablon, std::forward<T>(wartosci)...));
  } catch (...) {
  }
}

}  // namespace muravel
