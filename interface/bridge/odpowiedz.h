// What the core answers, as a coroutine waits for it:
//
//   const ProjektOtwarty projekt = co_await rdzen::otworzProjekt(zycie_, id);
//
//   auto postepy = rdzen::analizuj(zycie_, plik, nazwa, opcje);
//   while (const auto postep = co_await postepy.nastepny()) pokaz(*postep);
//
// The first argument is the life of the object in whose name the call is made (podstawy/zycie.h). A
// failure of the core is thrown at the co_await. Who drops an answer or a stream stops listening;
// the core goes on.
//
// Everything here belongs to the interface's thread.
#pragma once
#include <optional>

#include "interface/bridge/porty.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

// An operation that the core couldn't do.
class BladRdzenia : public BladDoPokazania {
 public:
  using BladDoPokazania::BladDoPokazania;
  BladRdzenia(std::string tekst, std::vector<OpisBledu> opis)
      : BladDoPokazania(std::move(tekst), std::move(opis)) {}

  const char* what() const noexcept override { return co_.c_str(); }

 private:
  std::string co_ = "BladRdzenia(" + tekst() + ")";
};

// A fault inside the core.
class PanikaRdzenia : public Blad {
 public:
  explicit PanikaRdzenia(const std::string& tekst) : Blad("PanikaRdzenia(" + tekst + ")") {}
};

// The messages of one call, in order: its reply, or the items of its stream. A stream has ended
// when both its own end and the reply of its call have come; an error in that reply is its last
// message.
class Rozmowa {
 public:
  enum class Ksztalt { odpowiedz, strumien };

  Rozmowa(Zycie& wolajacy, Ksztalt ksztalt);
  Rozmowa(const Rozmowa&) = delete;
  Rozmowa& operator=(const Rozmowa&) = delete;
  ~Rozmowa();

  std::int64_t portOdpowiedzi() const { return portOdpowiedzi_; }
  std::int64_t portStrumienia() const { return portStrumienia_; }

  bool gotowa() const { return !przyszle_.empty() || otwartePorty_ == 0 || !czekanie_.zywa(); }
  void czekaj(std::coroutine_handle<> czekajacy) { czekanie_.uspij(czekajacy); }
  // Only when `gotowa`. Nothing: there will be no more.
  std::optional<WiadomoscRdzenia> zabierz();

 private:
  void przyjmij(WiadomoscRdzenia wiadomosc, bool odpowiedz);

  std::int64_t portOdpowiedzi_ = 0, portStrumienia_ = 0;
  int otwartePorty_;  // from which something may still come
  std::deque<WiadomoscRdzenia> przyszle_;
  Czekanie czekanie_;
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

}  // namespace muravel::interfejs
