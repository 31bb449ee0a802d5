// Replies and stream items as the bytes that leave the core, and the one guard that turns whatever
// happens inside a call into such a message.
#pragma once
#include <memory>
#include <new>
#include <string_view>

#include "bridge/kodek.h"
#include "wspolne/blad.h"

namespace muravel {

// Bytes that change hands across a C boundary: whoever gets them calls `zwolnij`.
class Wiadomosc {
 public:
  Wiadomosc() = default;
  explicit Wiadomosc(std::size_t rozmiar)
      : bajty_(static_cast<std::uint8_t*>(::operator new(rozmiar))), rozmiar_(rozmiar) {}

  explicit operator bool() const { return bajty_ != nullptr; }
  std::uint8_t* bajty() const { return bajty_.get(); }
  std::size_t rozmiar() const { return rozmiar_; }
  std::uint8_t* oddaj() { return bajty_.release(); }
  static void zwolnij(void* bajty) { ::operator delete(bajty); }

 private:
  struct Zwolnienie {
    void operator()(std::uint8_t* bajty) const { zwolnij(bajty); }
  };
  std::unique_ptr<std::uint8_t, Zwolnienie> bajty_;
  std::size_t rozmiar_ = 0;
};

template <class... T>
Wiadomosc wiadomosc(RodzajWiadomosci rodzaj, const T&... tresc) {
  Wiadomosc wynik(1 + (rozmiar(tresc) + ... + 0));
  *wynik.bajty() = static_cast<std::uint8_t>(rodzaj);
  Pisarz pisarz(wynik.bajty() + 1);
  (pisarz.zapisz(tresc), ...);
  return wynik;
}

// The error with its causes, as users and the interface's translations know it.
std::string tekst_bledu(const Blad& blad);

// From now on panics carry what is known of their origin, which by default is a note that nothing
// was recorded. Part of the interface's start-up.
void wlacz_slady_panik();

// Whether error replies go on after their text with Blad::opis(), as a list of OpisBledu. At first
// they don't: who doesn't ask for it may expect the text alone.
void opisuj_bledy(bool tak);

// The reply of the exception in flight: an error for a Blad, a panic for anything else. Empty when
// there isn't even memory for that.
Wiadomosc odpowiedz_wyjatku(std::string_view funkcja) noexcept;

template <std::invocable F>
Wiadomosc pod_straza(std::string_view funkcja, F&& cialo) noexcept {
  try {
    return cialo();
  } catch (...) {
    return odpowiedz_wyjatku(funkcja);
  }
}

}  // namespace muravel
