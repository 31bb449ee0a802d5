// What a client gives a tool. Numbers may come as texts.
#pragma once
#include <filesystem>

#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

class Argumenty {
 public:
  explicit Argumenty(Json obiekt) : obiekt_(std::move(obiekt)) {}

  const Json* pole(const char* klucz) const;                  // null: absent
  std::optional<std::string> tekst(const char* klucz) const;  // without white space around it
  std::string wybor(const char* klucz, const char* domyslny) const;  // in small letters
  std::optional<double> liczba(const char* klucz) const;
  std::optional<std::int64_t> calkowita(const char* klucz) const;  // cut toward zero

 private:
  Json obiekt_;
};

std::optional<double> liczba(const Json& wartosc);

// A path as people write it: "~/talk.mp4" too.
std::filesystem::path sciezkaKlienta(std::string_view tekst);

}  // namespace muravel::interfejs
