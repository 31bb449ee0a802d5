// What a function that runs long tells the interface meanwhile.
#pragma once
#include "bridge/funkcje.h"
#include "muravel-ffi/src/bridge/poczta.h"

namespace muravel {

// One port of the interface, shared by everyone who reports to it. When the last of them lets go,
// the port hears that the stream has ended.
class PortStrumienia {
 public:
  explicit PortStrumienia(std::int64_t port) : port_(port) {}
  PortStrumienia(const PortStrumienia&) = delete;
  PortStrumienia& operator=(const PortStrumienia&) = delete;
  ~PortStrumienia() {
    wyslij(port_, pod_straza("strumień", [] { return wiadomosc(RodzajWiadomosci::koniec); }));
  }

  std::int64_t port() const { return port_; }

 private:
  std::int64_t port_;
};

template <class T>
class Strumien {
 public:
  explicit Strumien(std::int64_t port) : port_(std::make_shared<PortStrumienia>(port)) {}

  // Any thread; the items arrive in the order of the calls. False: nobody listens any more, which
  // most senders need not care about.
  bool dodaj(const T& pozycja) const {
    return wyslij(port_->port(), wiadomosc(RodzajWiadomosci::wynik, pozycja));
  }

 private:
  std::shared_ptr<PortStrumienia> port_;
};

}  // namespace muravel
