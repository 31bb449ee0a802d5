// What belongs to an object and ends with it: coroutines that wait, listeners.
//
//   class Okno : public QWidget {
//     void klik() { uruchom(otworz(id_)); }  // bledy.h
//     QCoro::Task<> otworz(IdProjektu id) {
//       const ProjektOtwarty projekt = co_await rdzen::otworzProjekt(zycie_, id);
//       ...
//     }
//     Zycie zycie_;  // last member: what waits unwinds while the others are still whole
//   };
//
// Every wait takes a Zycie first. When that ends, the coroutine unwinds from its co_await, and so
// does every coroutine that waits for it. Who deletes such an object from one of its own coroutines
// does it with deleteLater().
//
// Everything here belongs to the interface's thread.
#pragma once
#include <coroutine>
#include <utility>

namespace muravel::interfejs {

class Zycie;

// Unwinds a coroutine whose owner has gone. No std::exception: nobody is to take it for a failure
// and show it in a window that isn't there any more.
struct WolajacyZniknal {};

// Something that is told when its owner ends.
class Wiez {
 public:
  explicit Wiez(Zycie& zycie);
  Wiez(const Wiez&) = delete;
  Wiez& operator=(const Wiez&) = delete;
  virtual ~Wiez() { odepnij(); }

  bool zywa() const { return zycie_ != nullptr; }  // the owner is still there

 protected:
  virtual void urwij() {}  // the owner ends; `zywa` is already false

 private:
  friend class Zycie;
  void odepnij();

  Zycie* zycie_;
  Wiez* poprzednia_ = nullptr;
  Wiez* nastepna_ = nullptr;
};

class Zycie {
 public:
  Zycie() = default;
  Zycie(const Zycie&) = delete;
  Zycie& operator=(const Zycie&) = delete;
  ~Zycie();

  static Zycie& procesu();  // for what may go on until the process ends

 private:
  friend class Wiez;
  Wiez* pierwsza_ = nullptr;
  bool konczy_ = false;
};

// One coroutine asleep, woken by what it waits for or by the end of its owner.
class Czekanie : public Wiez {
 public:
  using Wiez::Wiez;

  void uspij(std::coroutine_handle<> kto) { kto_ = kto; }
  // The coroutine may destroy this object before the call returns.
  void obudz() {
    if (kto_) std::exchange(kto_, nullptr).resume();
  }
  void sprawdz() const {
    if (!zywa()) throw WolajacyZniknal{};
  }

 private:
  void urwij() override { obudz(); }

  std::coroutine_handle<> kto_;
};

}  // namespace muravel::interfejs
