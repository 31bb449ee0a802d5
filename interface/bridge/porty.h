// The ports on which the interface receives what the core posts: a thread-safe table and one queue.
// Messages are handed out on the thread that made the table, in the order in which they came.
#pragma once
#include <QObject>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <unordered_map>

#include "bridge/most.h"

namespace muravel::interfejs {

// A message in the core's memory, read in place and given back at the end.
class WiadomoscRdzenia {
 public:
  explicit WiadomoscRdzenia(const WiadomoscMostu& wiadomosc) : wiadomosc_(wiadomosc) {}
  WiadomoscRdzenia(WiadomoscRdzenia&& inna) noexcept
      : wiadomosc_(std::exchange(inna.wiadomosc_, {})) {}
  WiadomoscRdzenia& operator=(WiadomoscRdzenia&& inna) noexcept {
    std::swap(wiadomosc_, inna.wiadomosc_);
    return *this;
  }
  ~WiadomoscRdzenia() {
    if (wiadomosc_.zwolnij) wiadomosc_.zwolnij(wiadomosc_.uchwyt);
  }

  std::span<const std::uint8_t> bajty() const {
    return {wiadomosc_.bajty, static_cast<std::size_t>(wiadomosc_.dlugosc)};
  }

 private:
  WiadomoscMostu wiadomosc_;
};

class Porty : public QObject {
 public:
  using Odbiorca = std::function<void(WiadomoscRdzenia)>;

  std::int64_t otworz(Odbiorca odbiorca);
  void zamknij(std::int64_t port);  // what is still under way to it is dropped

  // For the core, from any thread. False: the port is closed, the message stays the core's.
  bool przyjmij(std::int64_t port, const WiadomoscMostu& wiadomosc);

 protected:
  void customEvent(QEvent* zdarzenie) override;

 private:
  void obudz();
  bool oddajNastepna();

  std::mutex blokada_;  // guards everything below
  std::unordered_map<std::int64_t, std::shared_ptr<Odbiorca>> otwarte_;
  std::int64_t ostatni_ = 0;
  std::deque<std::pair<std::int64_t, WiadomoscRdzenia>> przyszle_;
  bool obudzone_ = false;  // an event is under way that will look into `przyszle_`
};

}  // namespace muravel::interfejs
