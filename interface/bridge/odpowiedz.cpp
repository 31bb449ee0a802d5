/*
 * Gathers the messages of one call, from its port or ports, into a queue that a coroutine empties
 * one at a time, and counts the open ports to know when nothing more can come.
 */
#include "interface/bridge/odpowiedz.h"

#include "bridge/kodek.h"
#include "interface/bridge/rdzen.h"

namespace muravel::interfejs {

Rozmowa::Rozmowa(Zycie& wolajacy, Ksztalt ksztalt)
    : otwartePorty_(ksztalt == Ksztalt::strumien ? 2 : 1), czekanie_(wolajacy) {
  Porty& porty = Rdzen::wspolny().porty();
  portOdpowiedzi_ = porty.otworz([this](auto w) { przyjmij(std::move(w), true); });
  if (ksztalt == Ksztalt::strumien)
    portStrumienia_ = porty.otworz([this](auto w) { przyjmij(std::move(w), false); });
}

Rozmowa::~Rozmowa() {
  Rdzen::wspolny().porty().zamknij(portOdpowiedzi_);
  // Without a stream this is port 0, which the table never gives out: it counts from 1.
  Rdzen::wspolny().porty().zamknij(portStrumienia_);
}

std::optional<WiadomoscRdzenia> Rozmowa::zabierz() {
  czekanie_.sprawdz();
  if (przyszle_.empty()) return std::nullopt;
  WiadomoscRdzenia pierwsza = std::move(przyszle_.front());
  przyszle_.pop_front();
  return pierwsza;
}

void Rozmowa::przyjmij(WiadomoscRdzenia wiadomosc, bool odpowiedz) {
  if (otwartePorty_ == 0) return;  // a failure was the last word
  const auto bajty = wiadomosc.bajty();
  const auto rodzaj = bajty.empty() ? RodzajWiadomosci::panika : RodzajWiadomosci{bajty.front()};
  const bool udana = rodzaj == RodzajWiadomosci::wynik;
  // The good reply of a stream carries no item, so it only counts down: 2, then 1, then 0 with the
  // stream's own end, in either order.
  if (rodzaj == RodzajWiadomosci::koniec || (odpowiedz && udana && portStrumienia_)) {
    --otwartePorty_;
  } else {
    przyszle_.push_back(std::move(wiadomosc));
    if (odpowiedz || !udana) otwartePorty_ = 0;
  }
  // Last: the coroutine may end this conversation.
  if (gotowa()) czekanie_.obudz();
}

}  // namespace muravel::interfejs
