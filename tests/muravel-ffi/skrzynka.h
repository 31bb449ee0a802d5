// The interface's ports, as a test reads them: every message that the core posts, in order.
#pragma once
#include <condition_variable>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "bridge/kodek.h"
#include "bridge/most.h"

namespace muravel {

using Bajty = std::vector<std::uint8_t>;

// Adds up rozmiar over the values first and then writes them in argument order, so rozmiar and
// zapisz must agree on the length of each type. Without arguments the result is empty.
template <class... T>
Bajty bajty(const T&... wartosci) {
  Bajty wynik((rozmiar(wartosci) + ... + 0));
  Pisarz pisarz(wynik.data());
  (pisarz.zapisz(wartosci), ...);
  return wynik;
}

// The buffer is first filled with the kind, then all but its first byte is overwritten: a body of
// 3 bytes gives 4.
inline Bajty odpowiedz(RodzajWiadomosci rodzaj, const Bajty& tresc = {}) {
  Bajty wynik(1 + tresc.size(), static_cast<std::uint8_t>(rodzaj));
  std::ranges::copy(tresc, wynik.begin() + 1);
  return wynik;
}

// The core gets a plain function that can't capture anything, so it finds the object through
// biezaca_. Only one may live at a time.
class Skrzynka {
 public:
  struct List {
    std::int64_t port;
    Bajty bajty;
    friend bool operator==(const List&, const List&) = default;
  };

  Skrzynka() {
    biezaca_ = this;
    bridge_store_post_message([](std::int64_t port, const WiadomoscMostu* wiadomosc) {
      return biezaca_->przyjmij(port, *wiadomosc);
    });
  }
  ~Skrzynka() { bridge_store_post_message(nullptr); }

  // Waits until that many have come.
  std::vector<List> listy(std::size_t ile) {
    std::unique_lock straz(blokada_);
    // Messages that came before the call count too. There is no time limit: one that never comes
    // hangs the test.
    przyszly_.wait(straz, [&] { return listy_.size() >= ile; });
    // Takes all that came, even beyond ile, so the next call counts from zero.
    return std::exchange(listy_, {});
  }

 private:
  bool przyjmij(std::int64_t port, const WiadomoscMostu& w) {
    {
      const std::lock_guard straz(blokada_);
      // The copy must be made before zwolnij below gives the message back.
      listy_.push_back({port, Bajty(w.bajty, w.bajty + w.dlugosc)});
    }
    przyszly_.notify_all();
    w.zwolnij(w.uchwyt);
    return true;
  }

  static inline Skrzynka* biezaca_ = nullptr;
  std::mutex blokada_;
  std::condition_variable przyszly_;
  std::vector<List> listy_;
};

// The bytes in a buffer that the core takes over.
inline std::uint8_t* bufor(const Bajty& bajty) {
  std::uint8_t* cel = bridge_buffer_new(static_cast<std::int32_t>(bajty.size()));
  std::ranges::copy(bajty, cel);
  return cel;
}

inline Bajty odbierz(WynikSynchroniczny wynik) {
  Bajty kopia(wynik.bajty, wynik.bajty + wynik.dlugosc);
  bridge_free_sync_result(wynik);
  return kopia;
}

}  // namespace muravel
