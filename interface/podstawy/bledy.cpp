/*
 * Rethrows the exception in flight to sort it by type and hands it to one receiver that the whole
 * program shares. A missing callback falls back, `pokaz` to `zapisz` and that to stderr. uruchom
 * sends what escapes a detached coroutine the same way.
 */
#include "interface/podstawy/bledy.h"

#include <cstdio>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {
namespace {

OdbiorcaBledow odbiorca;

void zapisz(const char* rodzaj, const char* opis) {
  if (odbiorca.zapisz)
    odbiorca.zapisz(rodzaj, opis);
  else
    std::fprintf(stderr, "%s\n", opis);
}

}  // namespace

void ustawOdbiorceBledow(OdbiorcaBledow nowy) { odbiorca = std::move(nowy); }

void zglosWyjatek(const char* rodzaj) noexcept {
  try {
    try {
      // With no exception in flight this ends the program.
      throw;
    } catch (const WolajacyZniknal&) {
    } catch (const BladDoPokazania& blad) {
      if (odbiorca.pokaz)
        odbiorca.pokaz(blad);
      else
        zapisz(rodzaj, blad.what());
    } catch (const std::exception& blad) {
      zapisz(rodzaj, blad.what());
    } catch (...) {
      zapisz(rodzaj, "unknown exception");
    }
  } catch (...) {  // the receiver failed as well
    std::fputs("a failure couldn't be reported\n", stderr);
  }
}

void uruchom(QCoro::Task<> zadanie) {
  // The task is a parameter, not a capture, because the closure may die before the coroutine does.
  [](QCoro::Task<> z) -> QCoro::Task<> {
    try {
      co_await z;
    } catch (...) {
      zglosWyjatek();
    }
  }(std::move(zadanie));
}

}  // namespace muravel::interfejs
