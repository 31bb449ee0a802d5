// Lets one coroutine at a time through:
//
//   const auto wejscie = co_await kolej_.wejdz(zycie_);   // out again when it goes
#pragma once
#include <QCoroTask>
#include <vector>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class Kolej {
 public:
  class Wejscie {
   public:
    explicit Wejscie(Kolej& kolej) : kolej_(&kolej) { kolej.zajeta_ = true; }
    Wejscie(Wejscie&& inne) noexcept : kolej_(std::exchange(inne.kolej_, nullptr)) {}
    Wejscie& operator=(Wejscie&&) = delete;
    ~Wejscie() {
      if (kolej_) kolej_->zwolnij();
    }

   private:
    Kolej* kolej_;
  };

  QCoro::Task<Wejscie> wejdz(Zycie& zycie) {
    while (zajeta_) {
      const Odbior<Nic> wolna(zycie);
      czekajacy_.push_back(wolna);
      co_await wolna;
    }
    co_return Wejscie(*this);
  }

 private:
  void zwolnij() {
    zajeta_ = false;
    for (const auto& czekajacy : std::exchange(czekajacy_, {})) czekajacy.daj({});
  }

  bool zajeta_ = false;
  std::vector<Odbior<Nic>> czekajacy_;
};

}  // namespace muravel::interfejs
