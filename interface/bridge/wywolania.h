// Every function of the core, typed: rdzen::otworzProjekt(...) calls otworz_projekt. The table
// bridge/funkcje.def tells what each takes and returns.
//
// Synchronous calls return the value or throw BladRdzenia. The others take their caller first and
// return what odpowiedz.h describes.
#pragma once
#include "bridge/funkcje.h"
#include "interface/bridge/odpowiedz.h"

namespace muravel::interfejs {

// The arguments that the caller gives, and what streams: an asynchronous function of the core gets
// its stream as the last argument, here it is the result.
template <class T>
struct RodzajArgumentu {
  using Podawany = std::tuple<T>;
  using Strumien = std::tuple<>;
};
template <class T>
struct RodzajArgumentu<Strumien<T>> {
  using Podawany = std::tuple<>;
  using Strumien = std::tuple<T>;
};
template <class Argumenty>
struct PodzialArgumentow;
template <class... A>
struct PodzialArgumentow<std::tuple<A...>> {
  using Podawane =
      decltype(std::tuple_cat(std::declval<typename RodzajArgumentu<A>::Podawany>()...));
  using Strumienie =
      decltype(std::tuple_cat(std::declval<typename RodzajArgumentu<A>::Strumien>()...));
};

template <class F, bool synchroniczna = F::tryb == TrybWywolania::synchroniczna,
          class Podawane = typename PodzialArgumentow<typename F::Argumenty>::Podawane,
          class Strumienie = typename PodzialArgumentow<typename F::Argumenty>::Strumienie>
struct WywolanieRdzenia;

template <class F, class... A>
struct WywolanieRdzenia<F, /*synchroniczna=*/true, std::tuple<A...>, std::tuple<>> {
  typename F::Wynik operator()(const A&... argumenty) const;
};
template <class F, class... A>
struct WywolanieRdzenia<F, /*synchroniczna=*/false, std::tuple<A...>, std::tuple<>> {
  Odpowiedz<typename F::Wynik> operator()(Zycie& wolajacy, const A&... argumenty) const;
};
template <class F, class... A, class T>
struct WywolanieRdzenia<F, /*synchroniczna=*/false, std::tuple<A...>, std::tuple<T>> {
  StrumienRdzenia<T> operator()(Zycie& wolajacy, const A&... argumenty) const;
};

namespace rdzen {
#define FUNKCJA(numer, nazwa, nazwa_interfejsu, ...) \
  inline constexpr WywolanieRdzenia<funkcje::nazwa> nazwa_interfejsu{};
#include "bridge/funkcje.def"
#undef FUNKCJA
}  // namespace rdzen

}  // namespace muravel::interfejs
