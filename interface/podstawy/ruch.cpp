/*
 * Moves things from one 16 ms timer, which stops at the first frame that leaves nobody listed.
 * NaKlatke signs itself on and off; klatka gives those listed the seconds since their last frame.
 * Ruch is built on that: idz sets a course and starts it, krok follows the curve, tells of the new
 * value through `zmiana_` and stops at the target.
 */
#include "interface/podstawy/ruch.h"

#include <QCoreApplication>
#include <QTimer>
#include <algorithm>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class ZegarKlatek {
 public:
  static ZegarKlatek& wspolny() {
    // Never deleted, so a NaKlatke that goes while the program ends can still call usun.
    static ZegarKlatek& zegar = *new ZegarKlatek;
    return zegar;
  }

  void dodaj(NaKlatke& kto) {
    kto.ostatnio_ = -1;
    ruchome_.push_back(&kto);
    if (!zegar_.isActive()) zegar_.start();
  }
  // klatka may be walking the list by index, so the place is kept and cleared after its loop.
  void usun(NaKlatke& kto) { std::ranges::replace(ruchome_, &kto, nullptr); }

  double zwolnienie = 1;

 private:
  ZegarKlatek() {
    zegar_.setTimerType(Qt::PreciseTimer);
    zegar_.setInterval(16);
    QObject::connect(&zegar_, &QTimer::timeout, &zegar_, [this] { klatka(); });
  }

  void klatka() {
    // With a factor of 4, 16 ms count as 4.
    const double czas = teraz() / zwolnienie;
    // Whoever begins during this frame moves from the next one on.
    for (std::size_t i = 0, ile = ruchome_.size(); i < ile; ++i) {
      NaKlatke* const kto = ruchome_[i];
      if (!kto) continue;
      const double krok = kto->ostatnio_ < 0 ? 0 : czas - kto->ostatnio_;
      // Set before the call: if that stops and starts `kto` again, the -1 from dodaj must survive.
      kto->ostatnio_ = czas;
      strzez([&] { kto->krok_(krok); });
    }
    std::erase(ruchome_, nullptr);
    if (ruchome_.empty()) zegar_.stop();
  }

  std::vector<NaKlatke*> ruchome_;  // null: it stopped during this frame
  QTimer zegar_;
};

void NaKlatke::start() {
  if (!std::exchange(chodzi_, true)) ZegarKlatek::wspolny().dodaj(*this);
}

void NaKlatke::stop() {
  if (std::exchange(chodzi_, false)) ZegarKlatek::wspolny().usun(*this);
}

void NaKlatke::ustawZwolnienie(double ile) { ZegarKlatek::wspolny().zwolnienie = ile; }

Ruch::Ruch(double wartosc, std::function<void()> zmiana)
    : zmiana_(std::move(zmiana)), wartosc_(wartosc), poczatek_(wartosc), cel_(wartosc) {}

void Ruch::idz(double cel, std::chrono::milliseconds czas, QEasingCurve krzywa) {
  if (czas <= czas.zero()) return ustaw(cel);
  // Asking again for the same target doesn't restart the curve.
  if (cel == cel_ && (trwa() || cel == wartosc_)) return;
  poczatek_ = wartosc_;
  cel_ = cel;
  czas_ = std::chrono::duration<double>(czas).count();
  ubieglo_ = 0;
  krzywa_ = std::move(krzywa);
  klatki_.start();
}

void Ruch::ustaw(double wartosc) {
  klatki_.stop();
  cel_ = wartosc;
  if (std::exchange(wartosc_, wartosc) != wartosc) zmiana_();
}

void Ruch::krok(double sekundy) {
  ubieglo_ += sekundy;
  const double ulamek = czas_ > 0 ? std::min(ubieglo_ / czas_, 1.0) : 1;
  wartosc_ = ulamek < 1 ? poczatek_ + (cel_ - poczatek_) * krzywa_.valueForProgress(ulamek) : cel_;
  // Stopped first, so that `zmiana_` sees trwa() false and may call idz again.
  if (ulamek == 1) klatki_.stop();
  zmiana_();
}

}  // namespace muravel::interfejs
