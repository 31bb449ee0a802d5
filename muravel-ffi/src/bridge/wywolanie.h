// One call on the core's side: arguments in, body, reply out.
#pragma once
#include <fmt/format.h>

#include <functional>
#include <utility>

#include "bridge/most.h"
#include "muravel-ffi/src/bridge/strumien.h"
#include "wspolne/liczby.h"

namespace muravel {

// A call whose arguments were read. Running it gives its reply, or throws.
struct Wywolanie {
  std::function<Wiadomosc()> uruchom;
  std::string kolejka;  // of its project, when it must wait its turn there
};

// A function of the bridge with its body.
struct Wejscie {
  std::string_view nazwa;
  TrybWywolania tryb{};
  // The buffer may be longer than what was written into it.
  Wywolanie (*przygotuj)(std::span<const std::uint8_t> bufor, std::int32_t zapisane) = nullptr;
};

// What the two dispatching exports do with the function that they found. Both take the buffer over;
// faults in it or in the body come back as the reply.
void wywolaj_asynchronicznie(const Wejscie& funkcja, std::int64_t port, std::uint8_t* bufor,
                             std::int32_t rozmiar, std::int32_t zapisane);
WynikSynchroniczny wywolaj_synchronicznie(const Wejscie& funkcja, std::uint8_t* bufor,
                                          std::int32_t rozmiar, std::int32_t zapisane);

// --- How a row of the table and a body become a Wejscie

template <class T>
T czytaj_argument(Czytelnik& czytelnik, std::type_identity<T>) {
  return czytelnik.czytaj<T>();
}

// A stream crosses as the decimal text of its port.
template <class T>
Strumien<T> czytaj_argument(Czytelnik& czytelnik, std::type_identity<Strumien<T>>) {
  const auto port = liczba_z_tekstu<std::int64_t>(czytelnik.czytaj<std::string>());
  if (!port) throw BladKodu("a stream's port isn't a number");
  return Strumien<T>(*port);
}

template <class F>
typename F::Argumenty czytaj_argumenty(std::span<const std::uint8_t> bufor, std::int32_t zapisane) {
  Czytelnik czytelnik(bufor);
  auto argumenty = [&]<class... A>(std::type_identity<std::tuple<A...>>) {
    return std::tuple<A...>{czytaj_argument(czytelnik, std::type_identity<A>{})...};
  }(std::type_identity<typename F::Argumenty>{});
  if (std::cmp_not_equal(czytelnik.pozycja(), zapisane))
    throw BladKodu(
        fmt::format("{} bytes were written, {} were read", zapisane, czytelnik.pozycja()));
  return argumenty;
}

template <class F, typename F::Cialo cialo>
Wiadomosc odpowiedz_ciala(typename F::Argumenty argumenty) {
  if constexpr (std::is_void_v<typename F::Wynik>) {
    std::apply(cialo, std::move(argumenty));
    return wiadomosc(RodzajWiadomosci::wynik);
  } else {
    return wiadomosc(RodzajWiadomosci::wynik, std::apply(cialo, std::move(argumenty)));
  }
}

// A body whose signature isn't that of its row doesn't fit here.
template <class F, typename F::Cialo cialo>
constexpr Wejscie wejscie{F::nazwa, F::tryb,
                          [](std::span<const std::uint8_t> bufor, std::int32_t zapisane) {
                            auto argumenty = czytaj_argumenty<F>(bufor, zapisane);
                            Wywolanie wywolanie;
                            if constexpr (F::tryb == TrybWywolania::kolejna)
                              wywolanie.kolejka = std::get<IdProjektu>(argumenty).tekst;
                            wywolanie.uruchom = [argumenty = std::move(argumenty)]() mutable {
                              return odpowiedz_ciala<F, cialo>(std::move(argumenty));
                            };
                            return wywolanie;
                          }};

}  // namespace muravel
