// What of the recording was listened to, and how much was worked on it: saved with the edit.
#pragma once
#include "interface/model/historia.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class DziennikOdsluchu {
 public:
  DziennikOdsluchu(const Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica,
                   const Historia& historia, std::function<double()> zegar = teraz)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        historia_(historia),
        zegar_(std::move(zegar)) {}

  // Playback runs from this edited time on, or goes on from there after a jump.
  void otworz(double x);
  // It has stopped: what lies up to the playhead was heard.
  void zamknij() { zamknij(glowica_.playhead()); }
  void zamknij(double x);  // it got as far as this edited time

  // All of it up to now: what the project was opened with, and what has come since.
  Odsluch odsluchTeraz() const;

 private:
  struct Bieg {
    double poczatek, x;        // on the clock; edited time
    ListaFragmentow segments;  // as they were then: later edits don't change what was heard
  };
  struct Slyszane {
    double sekundy = 0;
    std::vector<ZakresProbek> zakresy;  // of the source
  };
  Slyszane razemZBiegiem(double x) const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Glowica& glowica_;
  const Historia& historia_;
  std::function<double()> zegar_;
  double otwarto_ = zegar_();
  std::optional<Bieg> bieg_;
  Slyszane slyszane_;  // in the runs that have ended
};

}  // namespace muravel::interfejs
