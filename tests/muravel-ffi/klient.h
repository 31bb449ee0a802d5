// The core as other programs use it: calls over its exports, by rows of the table.
//
//   const auto projekt = zawolaj<funkcje::otworz_projekt>(IdProjektu{id});
//   const auto postepy = zawolaj_strumien<funkcje::analizuj>(plik, nazwa, opcje);
#pragma once
#include <span>

#include "muravel-ffi/skrzynka.h"
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel {

// An error reply is thrown as a Blad, a panic as a std::logic_error.
template <class T>
T odczytaj(const Bajty& odpowiedz) {
  Czytelnik czytelnik(std::span<const std::uint8_t>(odpowiedz).subspan(1));
  const auto rodzaj = static_cast<RodzajWiadomosci>(odpowiedz.at(0));
  if (rodzaj == RodzajWiadomosci::blad) throw Blad(czytelnik.czytaj<std::string>());
  if (rodzaj != RodzajWiadomosci::wynik) throw std::logic_error(czytelnik.czytaj<std::string>());
  if constexpr (!std::is_void_v<T>) return czytelnik.czytaj<T>();
}

template <class F, class... A>
Bajty argumenty(const A&... podane) {
  return [&]<std::size_t... I>(std::index_sequence<I...>) {
    return bajty(std::tuple_element_t<I, typename F::Argumenty>(podane)...);
  }
  (std::index_sequence_for<A...>{});
}

template <class F>
void zacznij(std::int64_t port, const Bajty& argumenty) {
  const auto ile = static_cast<std::int32_t>(argumenty.size());
  bridge_dispatch_async(F::numer, port, bufor(argumenty), ile, ile);
}

template <class F, class... A>
typename F::Wynik zawolaj(const A&... podane) {
  const Bajty bajty = argumenty<F>(podane...);
  if constexpr (F::tryb == TrybWywolania::synchroniczna) {
    const auto ile = static_cast<std::int32_t>(bajty.size());
    return odczytaj<typename F::Wynik>(
        odbierz(bridge_dispatch_sync(F::numer, bufor(bajty), ile, ile)));
  } else {
    Skrzynka skrzynka;
    zacznij<F>(1, bajty);
    return odczytaj<typename F::Wynik>(skrzynka.listy(1).front().bajty);
  }
}

template <class T>
T typ_pozycji(Strumien<T>);

// Everything that the call reported, once it has replied.
template <class F, class... A>
auto zawolaj_strumien(const A&... podane) {
  using Ostatni = std::tuple_element_t<sizeof...(A), typename F::Argumenty>;
  std::vector<decltype(typ_pozycji(std::declval<Ostatni>()))> pozycje;
  Bajty bajty = argumenty<F>(podane...);
  std::ranges::copy(muravel::bajty(std::string("2")), std::back_inserter(bajty));
  Skrzynka skrzynka;
  zacznij<F>(1, bajty);
  for (;;) {
    for (const Skrzynka::List& list : skrzynka.listy(1)) {
      if (list.port == 1) return odczytaj<void>(list.bajty), pozycje;
      if (list.bajty != odpowiedz(RodzajWiadomosci::koniec))
        pozycje.push_back(odczytaj<typename decltype(pozycje)::value_type>(list.bajty));
    }
  }
}

}  // namespace muravel
