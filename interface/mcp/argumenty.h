// What a client gives a tool. Numbers may come as texts, and so may lists; a text with a NUL, which
// no name can hold, is refused with a BladDoPokazania.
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
  std::optional<double> chwila(const char* klucz) const;           // seconds, also as "1:02:05.5"
  // Of one element alone too, or as JSON text. Null: absent.
  Json lista(const char* klucz) const;

 private:
  Json obiekt_;
};

std::optional<double> liczba(const Json& wartosc);

// A path as people and programs write it: "~/talk.mp4" and "file:///home/ann/my%20talk.mp4" too.
std::filesystem::path sciezkaKlienta(std::string_view tekst);

}  // namespace muravel::interfejs
