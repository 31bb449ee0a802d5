/*
 * Builds ever coarser lists of minima and maxima and reads the envelope of any range from one of
 * them. The constructor cuts both lists to the shorter length and halves them until 32 values or
 * fewer are left. Both vectors grow in step, so one level number fits both, and obwiednia picks it
 * by the length of the range.
 */
#include "interface/model/piramida.h"

#include <algorithm>

namespace muravel::interfejs {
namespace {

WspolnaLista<std::int8_t> poczatek(const WspolnaLista<std::int8_t>& lista, std::size_t ile) {
  // The copy is kept as owner of the span's data, which relies on copies of a list sharing one
  // buffer.
  const auto wlasciciel = std::make_shared<const WspolnaLista<std::int8_t>>(lista);
  return {wlasciciel, std::span(lista.data(), ile)};
}

template <class Wybierz>
WspolnaLista<std::int8_t> parami(const WspolnaLista<std::int8_t>& lista, Wybierz wybierz) {
  std::vector<std::int8_t> wynik((lista.size() + 1) / 2);
  for (std::size_t i = 0; i < lista.size() / 2; ++i)
    wynik[i] = wybierz(lista[2 * i], lista[2 * i + 1]);
  // An odd last value has no partner and goes up alone: 5 values become 3.
  if (lista.size() % 2) wynik.back() = lista[lista.size() - 1];
  return wynik;
}

}  // namespace

PiramidaSzczytow::PiramidaSzczytow(WspolnaLista<std::int8_t> minima,
                                   WspolnaLista<std::int8_t> maksima) {
  constexpr std::size_t najmniejszy = 32;  // nobody reads a coarser level
  const std::size_t ile = std::min(minima.size(), maksima.size());
  minima_.push_back(poczatek(minima, ile));
  maksima_.push_back(poczatek(maksima, ile));
  while (minima_.back().size() > najmniejszy) {
    minima_.push_back(parami(minima_.back(), [](auto a, auto b) { return std::min(a, b); }));
    maksima_.push_back(parami(maksima_.back(), [](auto a, auto b) { return std::max(a, b); }));
  }
}

PiramidaSzczytow::Obwiednia PiramidaSzczytow::obwiednia(std::int64_t od, std::int64_t to) const {
  od = std::max<std::int64_t>(od, 0);
  to = std::min(to, static_cast<std::int64_t>(dlugosc()));
  if (od >= to) return {};
  // 100 peaks stop at level 3, since 100 >> 4 is 6: for [5, 105) that means values 0 to 13.
  std::size_t poziom = 0;
  while (poziom + 1 < poziomow() && (to - od) >> (poziom + 1) >= 8) ++poziom;
  const std::int64_t pierwszy = od >> poziom, ostatni = (to - 1) >> poziom;
  return {
      *std::min_element(minima_[poziom].begin() + pierwszy, minima_[poziom].begin() + ostatni + 1),
      *std::max_element(maksima_[poziom].begin() + pierwszy,
                        maksima_[poziom].begin() + ostatni + 1)};
}

}  // namespace muravel::interfejs
