/*
 * Runs one call from the argument buffer to the reply. Both ways read the arguments on the calling
 * thread through `przygotuj`; the synchronous one then runs the body at once, the asynchronous one
 * hands it to the pool, which posts the reply to the port.
 */
#include "muravel-ffi/src/bridge/wywolanie.h"

#include "muravel-ffi/src/bridge/pula.h"

namespace muravel {
namespace {

// The arguments of one call, taken over from the interface.
class Bufor {
 public:
  Bufor(std::uint8_t* bajty, std::int32_t rozmiar) : bajty_(bajty), rozmiar_(rozmiar) {
    if (rozmiar < 0 || (rozmiar > 0 && !bajty)) throw BladKodu("no buffer of arguments");
  }
  // A copy would free the same buffer twice.
  Bufor(const Bufor&) = delete;
  Bufor& operator=(const Bufor&) = delete;
  ~Bufor() { bridge_buffer_free(bajty_, rozmiar_); }

  std::span<const std::uint8_t> bajty() const {
    return {bajty_, static_cast<std::size_t>(rozmiar_)};
  }

 private:
  std::uint8_t* bajty_;
  std::int32_t rozmiar_;
};

// The buffer is gone before the body runs.
Wywolanie przygotuj(const Wejscie& funkcja, std::uint8_t* bufor, std::int32_t rozmiar,
                    std::int32_t zapisane) {
  // The temporary lives until the end of this statement, so what `przygotuj` returns must own its
  // arguments and not point into the buffer.
  return funkcja.przygotuj(Bufor(bufor, rozmiar).bajty(), zapisane);
}

}  // namespace

void wywolaj_asynchronicznie(const Wejscie& funkcja, std::int64_t port, std::uint8_t* bufor,
                             std::int32_t rozmiar, std::int32_t zapisane) {
  Wiadomosc odmowa = pod_straza(funkcja.nazwa, [&] {
    Wywolanie wywolanie = przygotuj(funkcja, bufor, rozmiar, zapisane);
    pula_mostu().dodaj(
        [port, nazwa = funkcja.nazwa, uruchom = std::move(wywolanie.uruchom)] {
          // Both calls are noexcept, as the pool demands of its jobs.
          wyslij(port, pod_straza(nazwa, uruchom));
        },
        std::move(wywolanie.kolejka));
    return Wiadomosc();
  });
  // Empty means the job was queued and will answer itself; only a refusal is posted from here.
  if (odmowa) wyslij(port, std::move(odmowa));
}

WynikSynchroniczny wywolaj_synchronicznie(const Wejscie& funkcja, std::uint8_t* bufor,
                                          std::int32_t rozmiar, std::int32_t zapisane) {
  Wiadomosc odpowiedz = pod_straza(funkcja.nazwa, [&] {
    Wiadomosc wynik = przygotuj(funkcja, bufor, rozmiar, zapisane).uruchom();
    // Thrown inside the guard, so it comes back as a panic reply, and the cast below stays in
    // range.
    if (wynik.rozmiar() > INT32_MAX) throw std::length_error("too much for one message");
    return wynik;
  });
  const auto dlugosc = static_cast<std::int32_t>(odpowiedz.rozmiar());
  return {odpowiedz.oddaj(), dlugosc};
}

}  // namespace muravel
