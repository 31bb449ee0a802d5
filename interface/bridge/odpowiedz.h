// What the core answers, as a coroutine waits for it:
//
//   const ProjektOtwarty projekt = co_await rdzen::otworzProjekt(this, id);
//
//   auto postepy = rdzen::analizuj(this, plik, nazwa, opcje);
//   while (const auto postep = co_await postepy.nastepny()) pokaz(*postep);
//
// The first argument is the object in whose name the call is made. When it is gone before the
// answer comes, the coroutine doesn't go on: it unwinds from its co_await, and so does every
// coroutine that waits for it. A failure of the core is thrown there too. Who drops an answer or a
// stream stops listening; the core goes on.
//
// Everything here belongs to the interface's thread.
#pragma once
#include <QPointer>
#include <coroutine>
#include <optional>
#include <stdexcept>

#include "interface/bridge/porty.h"

namespace muravel {

// An operation that the core couldn't do; the text is for the user.
class BladRdzenia : public std::runtime_error {
 public:
  explicit BladRdzenia(std::string tekst)
      : std::runtime_error("BladRdzenia(" + tekst + ")"), tekst_(std::move(tekst)) {}
  const std::string& tekst() const { return tekst_; }

 private:
  std::string tekst_;
};

// A fault inside the core.
class PanikaRdzenia : public std::runtime_error {
 public:
  explicit PanikaRdzenia(const std::string& tekst)
      : std::runtime_error("PanikaRdzenia(" + tekst + ")") {}
};

// Unwinds a coroutine whose caller has gone. No std::exception: nobody is to take it for a failure
// and show it in a window that isn't there any more.
struct WolajacyZniknal {};

// The messages of one call, in order: its reply, or the items of its stream. A stream has ended
// when both its own end and the reply of its call have come; an error in that reply is its last
// message.
class Rozmowa {
 public:
  enum class Ksztalt { odpowiedz, strumien };

  Rozmowa(QObject* wolajacy, Ksztalt ksztalt);
  Rozmowa(const Rozmowa&) = delete;
  Rozmowa& operator=(const Rozmowa&) = delete;
  ~Rozmowa();

  std::int64_t portOdpowiedzi() const { return portOdpowiedzi_; }
  std::int64_t portStrumienia() const { return portStrumienia_; }

  bool gotowa() const { return !przyszle_.empty() || otwartePorty_ == 0; }
  void czekaj(std::coroutine_handle<> czekajacy) { czekajacy_ = czekajacy; }
  // Only when `gotowa`. Nothing: there will be no more.
  std::optional<WiadomoscRdzenia> zabierz();

 private:
  void przyjmij(WiadomoscRdzenia wiadomosc, bool odpowiedz);

  QPointer<QObject> wolajacy_;
  Ksztalt ksztalt_;
  std::int64_t portOdpowiedzi_ = 0, portStrumienia_ = 0;
  int otwartePorty_;  // from which something may still come
  std::deque<WiadomoscRdzenia> przyszle_;
  std::coroutine_handle<> czekajacy_;
};

// The one thing that coroutines await.
template <class T>
class [[nodiscard]] Odpowiedz {
 public:
  using Odczyt = T (*)(Rozmowa&);

  Odpowiedz(std::shared_ptr<Rozmowa> rozmowa, Odczyt odczyt)
      : rozmowa_(std::move(rozmowa)), odczyt_(odczyt) {}

  bool await_ready() const { return rozmowa_->gotowa(); }
  void await_suspend(std::coroutine_handle<> czekajacy) { rozmowa_->czekaj(czekajacy); }
  T await_resume() { return odczyt_(*rozmowa_); }

 private:
  std::shared_ptr<Rozmowa> rozmowa_;
  Odczyt odczyt_;
};

template <class T>
class [[nodiscard]] StrumienRdzenia {
 public:
  using Odczyt = typename Odpowiedz<std::optional<T>>::Odczyt;

  StrumienRdzenia(std::shared_ptr<Rozmowa> rozmowa, Odczyt odczyt)
      : rozmowa_(std::move(rozmowa)), odczyt_(odczyt) {}

  // Nothing when the stream has ended.
  Odpowiedz<std::optional<T>> nastepny() { return {rozmowa_, odczyt_}; }

 private:
  std::shared_ptr<Rozmowa> rozmowa_;
  Odczyt odczyt_;
};

}  // namespace muravel
