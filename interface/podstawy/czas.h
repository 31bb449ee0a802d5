// Time on the interface's thread.
#pragma once
#include <QTimer>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>

#include "interface/podstawy/bledy.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

// Seconds on a steady clock, which nobody sets.
inline double teraz() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Something to do later, or again and again. As a member it ends with its object.
class Minutnik {
 public:
  explicit Minutnik(std::function<void()> co) {
    QObject::connect(&zegar_, &QTimer::timeout, &zegar_, [co = std::move(co)] { strzez(co); });
  }

  void za(std::chrono::milliseconds czas) { zacznij(czas, /*raz=*/true); }  // begins anew
  void co(std::chrono::milliseconds czas) { zacznij(czas, /*raz=*/false); }
  void stop() { zegar_.stop(); }
  bool chodzi() const { return zegar_.isActive(); }

 private:
  void zacznij(std::chrono::milliseconds czas, bool raz) {
    zegar_.setSingleShot(raz);
    zegar_.start(czas);
  }

  QTimer zegar_;
};

// A value that comes once, from a dialog, a reply, a player:
//
//   Odbior<QString> plik(zycie_);
//   connect(okno, &QFileDialog::fileSelected, okno, plik.daje());
//   const QString wybrany = co_await plik;
template <class T>
class Odbior {
 public:
  explicit Odbior(Zycie& zycie) : stan_(std::make_shared<Stan>(zycie)) {}

  // Gives the value, from the interface's thread; what comes after the first is ignored.
  void daj(T wartosc) const {
    if (stan_->wartosc) return;
    stan_->wartosc = std::move(wartosc);
    const auto zywy = stan_;  // the coroutine may drop the last other copy
    zywy->obudz();
  }
  auto daje() const {
    return [to = *this](T wartosc) { to.daj(std::move(wartosc)); };
  }

  bool await_ready() const { return stan_->wartosc || !stan_->zywa(); }
  void await_suspend(std::coroutine_handle<> kto) const { stan_->uspij(kto); }
  T await_resume() const {
    stan_->sprawdz();
    return std::move(*stan_->wartosc);
  }

 private:
  struct Stan : Czekanie {
    using Czekanie::Czekanie;
    std::optional<T> wartosc;
  };
  std::shared_ptr<Stan> stan_;
};

struct Nic {};  // for an Odbior that only tells that something has happened

// co_await uplyw(zycie_, 800ms);
inline Odbior<Nic> uplyw(Zycie& zycie, std::chrono::milliseconds czas) {
  Odbior<Nic> wynik(zycie);
  QTimer::singleShot(czas, [wynik] { wynik.daj({}); });
  return wynik;
}

}  // namespace muravel::interfejs
