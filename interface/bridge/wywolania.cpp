/*
 * Carries typed calls to the core and its answers back. Arguments are written into one buffer from
 * the core's own allocator and dispatched under the function's number. A synchronous result is
 * decoded on the spot; the other calls hand out an object that decodes each message when a
 * coroutine resumes. Both ways end in the same decoder, which returns a value or throws.
 */
#include "interface/bridge/wywolania.h"

#include "bridge/kodek.h"
#include "interface/bridge/rdzen.h"

namespace muravel::interfejs {
namespace {

BladRdzenia bladRdzenia(Czytelnik& czytelnik) {
  auto tekst = czytelnik.czytaj<std::string>();
  return {std::move(tekst), czytelnik.czytaj<std::vector<OpisBledu>>()};
}

// The value in a reply, or the failure that it reports, thrown.
template <class T>
T odczytaj(std::span<const std::uint8_t> bajty) {
  Czytelnik czytelnik(bajty);
  switch (const auto rodzaj = czytelnik.czytaj<std::uint8_t>(); RodzajWiadomosci{rodzaj}) {
    case RodzajWiadomosci::wynik:
      if constexpr (std::is_void_v<T>)
        return;
      else
        return czytelnik.czytaj<T>();
    case RodzajWiadomosci::blad:
      throw bladRdzenia(czytelnik);
    case RodzajWiadomosci::panika:
      throw PanikaRdzenia(czytelnik.czytaj<std::string>());
    default:
      throw std::runtime_error("Unsupported message (action=" + std::to_string(rodzaj) + ")");
  }
}

// Arguments in a buffer that the core takes over with the call.
struct Bufor {
  std::uint8_t* bajty;
  std::int32_t rozmiar;
};

template <class... A>
Bufor zapisz(const BibliotekaRdzenia& biblioteka, const A&... argumenty) {
  // The sizes are added before anything is allocated, and the trailing 0 covers a call without
  // arguments. What `rozmiar` counts and what `zapisz` writes must agree, or the writing runs past
  // the buffer.
  const std::size_t ile = (rozmiar(argumenty) + ... + 0);
  if (ile > INT32_MAX) throw PanikaRdzenia("EXECUTE_SYNC_ABORT too much for one call");
  const Bufor bufor{biblioteka.buffer_new(static_cast<std::int32_t>(ile)),
                    static_cast<std::int32_t>(ile)};
  Pisarz pisarz(bufor.bajty);
  (pisarz.zapisz(argumenty), ...);
  return bufor;
}

template <class F, class... A>
void wyslij(std::int64_t port, const A&... argumenty) {
  const BibliotekaRdzenia& biblioteka = Rdzen::wspolny().biblioteka();
  const Bufor bufor = zapisz(biblioteka, argumenty...);
  biblioteka.dispatch_async(F::numer, port, bufor.bajty, bufor.rozmiar, bufor.rozmiar);
}

}  // namespace

template <class F, class... A>
typename F::Wynik WywolanieRdzenia<F, true, std::tuple<A...>, std::tuple<>>::operator()(
    const A&... argumenty) const {
  const BibliotekaRdzenia& biblioteka = Rdzen::wspolny().biblioteka();
  const Bufor bufor = zapisz(biblioteka, argumenty...);
  const WynikSynchroniczny wynik =
      biblioteka.dispatch_sync(F::numer, bufor.bajty, bufor.rozmiar, bufor.rozmiar);
  // Gives back the core's bytes after the value was decoded, and also when decoding throws. The
  // value returned must therefore not point into them.
  const std::unique_ptr<const WynikSynchroniczny, void (*)(const WynikSynchroniczny*)> zwolnienie(
      &wynik, [](auto* w) { Rdzen::wspolny().biblioteka().free_sync_result(*w); });
  return odczytaj<typename F::Wynik>({wynik.bajty, static_cast<std::size_t>(wynik.dlugosc)});
}

template <class F, class... A>
Odpowiedz<typename F::Wynik> WywolanieRdzenia<F, false, std::tuple<A...>, std::tuple<>>::operator()(
    Zycie& wolajacy, const A&... argumenty) const {
  // The port has to be open before the call is sent, since a reply to an unknown port is refused.
  // If sending throws, the conversation goes and closes it.
  auto rozmowa = std::make_shared<Rozmowa>(wolajacy, Rozmowa::Ksztalt::odpowiedz);
  wyslij<F>(rozmowa->portOdpowiedzi(), argumenty...);
  // The message is a temporary that lives until the return expression is done, so its bytes hold
  // while they are decoded.
  return {std::move(rozmowa),
          [](Rozmowa& r) { return odczytaj<typename F::Wynik>(r.zabierz().value().bajty()); }};
}

template <class F, class... A, class T>
StrumienRdzenia<T> WywolanieRdzenia<F, false, std::tuple<A...>, std::tuple<T>>::operator()(
    Zycie& wolajacy, const A&... argumenty) const {
  auto rozmowa = std::make_shared<Rozmowa>(wolajacy, Rozmowa::Ksztalt::strumien);
  // The core expects its stream as the last argument: here that is the port's number as decimal
  // text.
  wyslij<F>(rozmowa->portOdpowiedzi(), argumenty..., std::to_string(rozmowa->portStrumienia()));
  return {std::move(rozmowa), [](Rozmowa& r) -> std::optional<T> {
            const auto wiadomosc = r.zabierz();
            if (!wiadomosc) return std::nullopt;
            return odczytaj<T>(wiadomosc->bajty());
          }};
}

// The bodies above are visible in this file only, so every function of the table is instantiated
// here for the others to link against.
#define FUNKCJA(numer, nazwa, ...) template struct WywolanieRdzenia<funkcje::nazwa>;
#include "bridge/funkcje.def"
#undef FUNKCJA

}  // namespace muravel::interfejs
