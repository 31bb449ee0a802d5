// Runs the event loop until a task has ended; what it threw is thrown here. (QCoro::waitFor would
// wait for ever.)
#pragma once
#include <QCoreApplication>
#include <QCoroTask>
#include <QTest>

namespace muravel {

template <class Oczekiwane>
auto poczekaj(Oczekiwane oczekiwane) {
  auto zadanie = [](Oczekiwane o) -> QCoro::Task<decltype(o.await_resume())> {
    co_return co_await o;
  }(std::move(oczekiwane));
  while (!zadanie.isReady()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  return zadanie.operator co_await().await_resume();
}

template <class T>
T poczekaj(QCoro::Task<T> zadanie) {
  while (!zadanie.isReady()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  return zadanie.operator co_await().await_resume();
}

// Runs the event loop until something has come about; false when it never does. How long that takes
// is the machine's affair.
template <std::predicate Warunek>
bool doczekaj(Warunek warunek) {
  return QTest::qWaitFor(warunek, 120'000);
}

}  // namespace muravel
