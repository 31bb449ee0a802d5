// A service on this machine that answers requests as a test tells it to.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>
#include <vector>

#include <fmt/format.h>

namespace muravel {

struct Zadanie {
  std::string wiersz;  // "GET /v1/up?install=…"
  std::string naglowki, tresc;

  bool zawiera(std::string_view tekst) const {
    return wiersz.find(tekst) != wiersz.npos || naglowki.find(tekst) != naglowki.npos;
  }
};

// Serves one client at a time on a thread of its own. Both callbacks run on that thread, so what
// they share with the test needs its own guard.
class Usluga {
 public:
  using Odpowiedz = std::pair<int, std::string>;  // status and body

  explicit Usluga(std::function<Odpowiedz(const Zadanie&)> odpowiedz)
      : odpowiedz_(std::move(odpowiedz)), gniazdo_(::socket(AF_INET, SOCK_STREAM, 0)) {
    // The port stays zero, so the system picks a free one; getsockname then tells which.
    sockaddr_in adres{};
    adres.sin_family = AF_INET;
    adres.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t dlugosc = sizeof adres;
    ::bind(gniazdo_, reinterpret_cast<sockaddr*>(&adres), dlugosc);
    ::listen(gniazdo_, 8);
    ::getsockname(gniazdo_, reinterpret_cast<sockaddr*>(&adres), &dlugosc);
    port_ = ntohs(adres.sin_port);
    // Comes last, when the socket already listens and the port is known.
    watek_ = std::thread([this] { sluchaj(); });
  }
  ~Usluga() {
    zakoncz();
    ::close(gniazdo_);
  }

  std::function<void(const Zadanie&)> przed_trescia = [](const Zadanie&) {};  // of a request
  std::size_t odebrano = 0;  // bytes in all; known after `zakoncz`
  // Shutting the socket down wakes accept, which ends the loop. The join waits for a client that
  // is still connected, so it has to leave first. Calling this again is harmless, as the
  // destructor does after a test.
  void zakoncz() {
    ::shutdown(gniazdo_, SHUT_RDWR);
    if (watek_.joinable()) watek_.join();
  }

  std::string adres() const { return fmt::format("http://127.0.0.1:{}/v1/up", port_); }

 private:
  void sluchaj() {
    for (int klient; (klient = ::accept(gniazdo_, nullptr, nullptr)) >= 0; ::close(klient))
      while (obsluz(klient)) {
      }
  }

  // One request; false when the client has left.
  bool obsluz(int klient) {
    // Lives for one request: bytes beyond its body are dropped, so a client must wait for the
    // answer before it asks again.
    std::string dane;
    const auto czytaj = [&] {
      char bufor[1 << 16];
      const ssize_t ile = ::recv(klient, bufor, sizeof bufor, 0);
      if (ile > 0) dane.append(bufor, static_cast<std::size_t>(ile));
      if (ile > 0) odebrano += static_cast<std::size_t>(ile);
      return ile > 0;
    };
    std::size_t koniec;
    while ((koniec = dane.find("\r\n\r\n")) == dane.npos)
      if (!czytaj()) return false;
    Zadanie zadanie{dane.substr(0, dane.find("\r\n")), dane.substr(0, koniec), {}};
    // The name is matched in exactly this case, and 16 is its length with the colon and space.
    // Without it the body counts as empty.
    const std::size_t dlugosc = zadanie.naglowki.find("Content-Length: ");
    const std::size_t tresci =
        dlugosc == dane.npos ? 0 : std::stoul(zadanie.naglowki.substr(dlugosc + 16));
    przed_trescia(zadanie);
    while (dane.size() < koniec + 4 + tresci)
      if (!czytaj()) return false;
    zadanie.tresc = dane.substr(koniec + 4, tresci);

    const auto [kod, tresc] = odpowiedz_(zadanie);
    const std::string odpowiedz =
        fmt::format("HTTP/1.1 {} X\r\nContent-Length: {}\r\n\r\n{}", kod, tresc.size(), tresc);
    // Without MSG_NOSIGNAL a client that has gone would end the whole test process by SIGPIPE.
    return ::send(klient, odpowiedz.data(), odpowiedz.size(), MSG_NOSIGNAL) > 0;
  }

  std::function<Odpowiedz(const Zadanie&)> odpowiedz_;
  int gniazdo_, port_;
  std::thread watek_;
};

}  // namespace muravel
