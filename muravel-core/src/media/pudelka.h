// The boxes that QuickTime and MP4 files consist of. Numbers in them are big-endian.
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platforma/pliki.h"

namespace muravel {

struct Pudelko {
  std::string typ;                     // four bytes
  std::uint64_t dane = 0, koniec = 0;  // where its content lies in the file
};

// The boxes of one level, one after another. A damaged one ends the level.
class ListaPudelek {
 public:
  ListaPudelek(const Plik& plik, std::uint64_t od, std::uint64_t koniec)
      : plik_(plik), od_(od), koniec_(koniec) {}
  ListaPudelek(const Plik& plik, const Pudelko& rodzic)
      : ListaPudelek(plik, rodzic.dane, rodzic.koniec) {}

  std::optional<Pudelko> dalej();

 private:
  const Plik& plik_;
  std::uint64_t od_, koniec_;
};

std::optional<Pudelko> znajdz_pudelko(ListaPudelek lista, std::string_view typ);

// Up to `ile` bytes from the front of a box; none of a missing one.
std::string tresc_pudelka(const Plik& plik, const std::optional<Pudelko>& pudelko, std::size_t ile);

// The number at a place in these bytes, 0 beyond their end.
template <std::integral I>
I liczba_be(std::string_view bajty, std::size_t miejsce) {
  I wynik = 0;
  if (miejsce > bajty.size() || bajty.size() - miejsce < sizeof wynik) return 0;
  for (std::size_t i = 0; i < sizeof wynik; ++i)
    wynik = static_cast<I>(wynik << 8 | static_cast<std::uint8_t>(bajty[miejsce + i]));
  return wynik;
}

}  // namespace muravel
