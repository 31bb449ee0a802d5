#include "interface/bridge/odpowiedz.h"

#include "bridge/kodek.h"
#include "interface/bridge/rdzen.h"

namespace muravel {

Rozmowa::Rozmowa(QObject* wolajacy, Ksztalt ksztalt)
    : wolajacy_(wolajacy), ksztalt_(ksztalt), otwartePorty_(ksztalt == Ksztalt::strumien ? 2 : 1) {
  Porty& porty = Rdzen::wspolny().porty();
  portOdpowiedzi_ = porty.otworz([this](auto w) { przyjmij(std::move(w), true); });
  if (ksztalt == Ksztalt::strumien)
    portStrumienia_ = porty.otworz([this](auto w) { przyjmij(std::move(w), false); });
}

Rozmowa::~Rozmowa() {
  Rdzen::wspolny().porty().zamknij(portOdpowiedzi_);
  Rdzen::wspolny().porty().zamknij(portStrumienia_);
}

std::optional<WiadomoscRdzenia> Rozmowa::zabierz() {
  if (!wolajacy_) throw WolajacyZniknal{};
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
  if (rodzaj == RodzajWiadomosci::koniec || (odpowiedz && udana && ksztalt_ == Ksztalt::strumien)) {
    --otwartePorty_;
  } else {
    przyszle_.push_back(std::move(wiadomosc));
    if (odpowiedz || !udana) otwartePorty_ = 0;
  }
  // Last: the coroutine may end this conversation.
  if (czekajacy_ && gotowa()) std::exchange(czekajacy_, nullptr).resume();
}

}  // namespace muravel
