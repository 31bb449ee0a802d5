// What the program and its interface module, data/app.so, know of each other.
#pragma once
#include <functional>
#include <string>
#include <vector>

class QEvent;
class QObject;
class QWidget;

namespace muravel {

// The program as the module finds it; it lives as long as the event loop. What stands in the second
// group is the module's to set.
struct Program {
  std::vector<std::string> argumenty;  // UTF-8
  QWidget* okno =
      nullptr;  // empty, and hidden until the module shows it. Null: run without windows
  bool zamykaUzytkownik = false;   // when `zamykanie` is called: by hand, not by the system
  std::function<void()> zostanie;  // for the module to call when the window doesn't close after all

  std::function<void(std::vector<std::string>)> pozniejszyStart;  // gets its arguments
  std::function<void()> zamykanie;  // called instead of closing the window, as long as it is set
  std::function<void()> wyjatek;    // inside a catch block: an event handler failed
};

// The one function that the module exports.
using StartModulu = void(Program&);
inline constexpr const char* nazwa_startu_modulu = "muravel_start";

// An application object from whose event handlers no exception gets out.
template <class Aplikacja>
class Strzezona : public Aplikacja {
 public:
  Strzezona(int& argc, char** argv, const std::function<void()>& wyjatek)
      : Aplikacja(argc, argv), wyjatek_(wyjatek) {}

  bool notify(QObject* odbiorca, QEvent* zdarzenie) override {
    try {
      return Aplikacja::notify(odbiorca, zdarzenie);
    } catch (...) {
      wyjatek_();
      return false;
    }
  }

 private:
  const std::function<void()>& wyjatek_;
};

}  // namespace muravel
