// Work that doesn't belong to who waits for it.
#pragma once
#include <QCoreApplication>
#include <QCoroTask>
#include <QThread>
#include <exception>
#include <functional>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

// The result, or the failure to throw, as it reaches who waits.
template <class T>
using Rezultat = std::function<T()>;

template <class T>
Rezultat<T> nieudany(std::exception_ptr blad) {
  return [blad = std::move(blad)]() -> T { std::rethrow_exception(blad); };
}

// Goes on to its end when the caller has gone:
//
//   const bool poszlo = co_await doKonca(zycie_, wyslij(list));
template <class T>
QCoro::Task<T> doKonca(Zycie& wolajacy, QCoro::Task<T> zadanie) {
  const Odbior<Rezultat<T>> rezultat(wolajacy);
  uruchom([](QCoro::Task<T> zadanie, Odbior<Rezultat<T>> rezultat) -> QCoro::Task<> {
    std::exception_ptr blad;
    try {
      T wynik = co_await zadanie;
      rezultat.daj([wynik = std::move(wynik)] { return wynik; });
    } catch (const std::exception&) {
      blad = std::current_exception();
    }
    if (blad) rezultat.daj(nieudany<T>(blad));
  }(std::move(zadanie), rezultat));
  co_return (co_await rezultat)();
}

// A call that may block, on a thread of its own. It must touch nothing of the interface's thread.
template <class F, class T = std::invoke_result_t<F>>
QCoro::Task<T> naBoku(Zycie& wolajacy, F wywolanie) {
  const Odbior<Rezultat<T>> rezultat(wolajacy);
  const auto wynik = std::make_shared<Rezultat<T>>();
  QThread* const watek = QThread::create([wynik, wywolanie = std::move(wywolanie)] {
    try {
      *wynik = [w = wywolanie()] { return w; };
    } catch (const std::exception&) {
      *wynik = nieudany<T>(std::current_exception());
    }
  });
  QObject::connect(watek, &QThread::finished, qApp, [watek, wynik, rezultat] {
    watek->deleteLater();
    rezultat.daj(*wynik);
  });
  watek->start();
  co_return (co_await rezultat)();
}

}  // namespace muravel::interfejs
