#include "interface/bridge/porty.h"

#include <QCoreApplication>
#include <QEvent>

namespace muravel::interfejs {

std::int64_t Porty::otworz(Odbiorca odbiorca) {
  const std::lock_guard straz(blokada_);
  otwarte_.emplace(++ostatni_, std::make_shared<Odbiorca>(std::move(odbiorca)));
  return ostatni_;
}

void Porty::zamknij(std::int64_t port) {
  std::shared_ptr<Odbiorca> odbiorca;  // goes after the lock: it may own whatever it likes
  const std::lock_guard straz(blokada_);
  if (const auto gdzie = otwarte_.find(port); gdzie != otwarte_.end()) {
    odbiorca = std::move(gdzie->second);
    otwarte_.erase(gdzie);
  }
}

bool Porty::przyjmij(std::int64_t port, const WiadomoscMostu& wiadomosc) {
  const std::lock_guard straz(blokada_);
  if (!otwarte_.contains(port)) return false;
  przyszle_.emplace_back(port, wiadomosc);
  obudz();
  return true;
}

// One event for as many messages as come before it is handled.
void Porty::obudz() {
  if (!std::exchange(obudzone_, true)) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
}

void Porty::customEvent(QEvent*) {
  std::size_t ile;
  {
    const std::lock_guard straz(blokada_);
    obudzone_ = false;
    ile = przyszle_.size();
    // Whoever gets the first may wait for the second in an event loop of its own.
    if (ile > 1) obudz();
  }
  while (ile-- > 0 && oddajNastepna()) {
  }
}

bool Porty::oddajNastepna() {
  std::unique_lock straz(blokada_);
  if (przyszle_.empty()) return false;
  auto [port, wiadomosc] = std::move(przyszle_.front());
  przyszle_.pop_front();
  const auto gdzie = otwarte_.find(port);
  const auto odbiorca = gdzie == otwarte_.end() ? nullptr : gdzie->second;
  straz.unlock();
  if (odbiorca) (*odbiorca)(std::move(wiadomosc));
  return true;
}

}  // namespace muravel::interfejs
