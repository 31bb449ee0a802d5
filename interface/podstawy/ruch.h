// Movement: one clock for the whole window, which stands still when nothing moves.
#pragma once
#include <QEasingCurve>
#include <chrono>
#include <functional>

namespace muravel::interfejs {

// Does something on every frame between `start` and `stop`; gets the seconds since the last one (0
// on the first). As a member it ends with its object.
class NaKlatke {
 public:
  explicit NaKlatke(std::function<void(double sekundy)> krok) : krok_(std::move(krok)) {}
  NaKlatke(const NaKlatke&) = delete;
  NaKlatke& operator=(const NaKlatke&) = delete;
  ~NaKlatke() { stop(); }

  void start();
  void stop();
  bool chodzi() const { return chodzi_; }

  // Movement that is measured slows down by this factor.
  static void ustawZwolnienie(double ile);

 private:
  friend class ZegarKlatek;
  std::function<void(double)> krok_;
  bool chodzi_ = false;
  double ostatnio_ = -1;
};

// A number that moves to where it is sent, from wherever it is.
class Ruch {
 public:
  Ruch(double wartosc, std::function<void()> zmiana);

  void idz(double cel, std::chrono::milliseconds czas,
           QEasingCurve krzywa = QEasingCurve::OutCubic);
  void ustaw(double wartosc);  // at once

  double wartosc() const { return wartosc_; }
  double cel() const { return cel_; }
  bool trwa() const { return klatki_.chodzi(); }

 private:
  void krok(double sekundy);

  std::function<void()> zmiana_;
  double wartosc_, poczatek_, cel_;
  double ubieglo_ = 0, czas_ = 0;  // seconds
  QEasingCurve krzywa_;
  NaKlatke klatki_{[this](double s) { krok(s); }};
};

}  // namespace muravel::interfejs
