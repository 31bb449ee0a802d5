/*
 * Walks through the boxes of a QuickTime or MP4 file by reading their headers alone. Each step
 * reads up to 16 bytes, checks the size against what is left of the parent and moves on to the
 * next box.
 */
#include "media/pudelka.h"

#include <algorithm>
#include <span>

namespace muravel {
namespace {

std::string bajty(const Plik& plik, std::uint64_t od, std::uint64_t ile) {
  std::string wynik(ile, '\0');
  wynik.resize(plik.czytaj(std::as_writable_bytes(std::span(wynik)), od));
  return wynik;
}

}  // namespace

std::optional<Pudelko> ListaPudelek::dalej() {
  // Without std::min, a start beyond the end would wrap around to a huge number.
  const std::uint64_t zostalo = koniec_ - std::min(od_, koniec_);
  const std::string naglowek = bajty(plik_, od_, std::min<std::uint64_t>(zostalo, 16));
  std::uint64_t rozmiar = liczba_be<std::uint32_t>(naglowek, 0), dlugosc_naglowka = 8;
  if (rozmiar == 0) rozmiar = zostalo;  // up to the end of its parent
  if (rozmiar == 1) {
    rozmiar = liczba_be<std::uint64_t>(naglowek, 8);
    dlugosc_naglowka = 16;
  }
  // A short header reads as size 0 and is caught here by its length. Every box accepted takes at
  // least 8 bytes, so the walk comes to an end.
  if (naglowek.size() < 8 || rozmiar < dlugosc_naglowka || rozmiar > zostalo) {
    od_ = koniec_;
    return std::nullopt;
  }
  const std::uint64_t dane = od_ + dlugosc_naglowka;
  od_ += rozmiar;
  return Pudelko{naglowek.substr(4, 4), dane, od_};
}

// The list is a copy, so the caller's own place in it doesn't move.
std::optional<Pudelko> znajdz_pudelko(ListaPudelek lista, std::string_view typ) {
  auto pudelko = lista.dalej();
  while (pudelko && pudelko->typ != typ) pudelko = lista.dalej();
  return pudelko;
}

std::string tresc_pudelka(const Plik& plik, const std::optional<Pudelko>& pudelko,
                          std::size_t ile) {
  if (!pudelko) return {};
  return bajty(plik, pudelko->dane, std::min<std::uint64_t>(pudelko->koniec - pudelko->dane, ile));
}

}  // namespace muravel
