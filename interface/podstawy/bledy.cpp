#include "interface/podstawy/bledy.h"

#include <cstdio>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {
namespace {

OdbiorcaBledow odbiorca;

template <class F, class T>
void oddaj(const F& komu, const T& co, const char* opis) {
  if (komu)
    komu(co);
  else
    std::fprintf(stderr, "%s\n", opis);
}

}  // namespace

void ustawOdbiorceBledow(OdbiorcaBledow nowy) { odbiorca = std::move(nowy); }

void zglosWyjatek() noexcept {
  try {
    try {
      throw;
    } catch (const WolajacyZniknal&) {
    } catch (const BladDoPokazania& blad) {
      oddaj(odbiorca.pokaz, blad, blad.what());
    } catch (const std::exception& blad) {
      oddaj(odbiorca.zapisz, std::string(blad.what()), blad.what());
    } catch (...) {
      oddaj(odbiorca.zapisz, std::string("unknown exception"), "unknown exception");
    }
  } catch (...) {  // the receiver failed as well
    std::fputs("a failure couldn't be reported\n", stderr);
  }
}

void uruchom(QCoro::Task<> zadanie) {
  [](QCoro::Task<> z) -> QCoro::Task<> {
    try {
      co_await z;
    } catch (...) {
      zglosWyjatek();
    }
  }(std::move(zadanie));
}

}  // namespace muravel::interfejs
