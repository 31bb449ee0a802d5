// The playhead: a place on the edited timeline, in seconds.
#pragma once
#include "interface/model/montaz.h"
#include "interface/model/otoczenie.h"

namespace muravel::interfejs {

class Glowica {
 public:
  Glowica(const Nagranie& nagranie, const Montaz& montaz, Otoczenie& otoczenie, double playhead);

  double playhead() const { return playhead_; }
  bool playing() const { return otoczenie_.odtwarzacz.gra(); }
  std::optional<double> rawTime() const { return montaz_.segments().rawTime(playhead_); }
  std::optional<int> klipPod() const { return montaz_.segments().klipPod(playhead_); }
  bool naKoncu() const;  // stands at the end of the edit: playing begins anew
  bool glowicaWCiszy() const;
  int klipPodGlowica() const;  // which of the joined recordings

  // Edited seconds moved to the start of a frame of the piece that plays there.
  double doKlatkiEdited(double x) const;

  // The player's report, and what keeps the playhead inside an edit that became shorter.
  void ustaw(double x);
  // Playback goes on from there.
  void skocz(double x);
  // To where a source second is heard now; stays when it is there. Tells whether it moved.
  bool naMaterial(std::optional<double> czas);

 private:
  const Nagranie& nagranie_;
  const Montaz& montaz_;
  Otoczenie& otoczenie_;
  double playhead_;
};

}  // namespace muravel::interfejs
