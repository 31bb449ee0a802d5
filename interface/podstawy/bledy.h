// Where failures go that nobody catches: coroutines started from a click, event handlers, slots,
// callbacks. None is silent, and none ends the program.
#pragma once
#include <QCoroTask>
#include <QString>
#include <concepts>
#include <functional>
#include <string>

#include "wspolne/blad.h"

namespace muravel::interfejs {

// A failure that is meant for the user. A QString is in his language already.
class BladDoPokazania : public Blad {
 public:
  using Blad::Blad;
  explicit BladDoPokazania(const std::same_as<QString> auto& tekst) : Blad(tekst.toStdString()) {}
};

// What the program does with them. Until it is set they are printed.
struct OdbiorcaBledow {
  std::function<void(const BladDoPokazania&)> pokaz;
  std::function<void(const char* rodzaj, const std::string& opis)> zapisz;  // a fault of ours
};
void ustawOdbiorceBledow(OdbiorcaBledow odbiorca);

// Inside a catch block: passes the exception on to its receiver. One that only unwinds a coroutine
// whose owner has gone is dropped. `rodzaj` tells where it came out.
void zglosWyjatek(const char* rodzaj = "asynchroniczny") noexcept;

// Starts a coroutine that nobody waits for.
void uruchom(QCoro::Task<> zadanie);

// Runs what a foreign caller can't see fail.
template <class F>
void strzez(F&& f) noexcept {
  try {
    f();
  } catch (...) {
    zglosWyjatek();
  }
}

}  // namespace muravel::interfejs
