/*
 * Holds the playhead in edited seconds and translates it into pieces, source time and frames
 * through montaz_. Every change goes through ustaw, which keeps it within the edit; skocz and
 * naMaterial then tell the player, each in its own way.
 */
#include "interface/model/glowica.h"

#include <cmath>

namespace muravel::interfejs {

Glowica::Glowica(const Nagranie& nagranie, const Montaz& montaz, Otoczenie& otoczenie,
                 double playhead)
    : nagranie_(nagranie), montaz_(montaz), otoczenie_(otoczenie) {
  ustaw(playhead);
}

bool Glowica::naKoncu() const {
  return !playing() && !montaz_.segments().empty() &&
         playhead_ >= montaz_.segments().editedDuration() - 0.001;
}

bool Glowica::glowicaWCiszy() const {
  const ListaFragmentow& segments = montaz_.segments();
  const int i = segments.fragmentDo(playhead_);
  return segments.ma(i) && segments[i].cisza;
}

int Glowica::klipPodGlowica() const {
  const auto czas = rawTime();
  return czas ? nagranie_.klip(nagranie_.probka(*czas)) : 0;
}

double Glowica::doKlatkiEdited(double x) const {
  const ListaFragmentow& segments = montaz_.segments();
  const auto i = segments.klipPod(x);
  if (!nagranie_.siatka() || !i || segments[*i].cisza) return x;
  const auto [r0, r1, cisza] = segments[*i];
  const double start = segments.startKlipu(*i);
  // Frames lie on the source's grid, so the time goes to source samples and back. A frame may
  // begin before the piece: with r0 at 2000 and frames of 1600 samples, sample 2100 goes to 1600
  // and is clamped to 2000.
  const std::int64_t klatka = nagranie_.doKlatki(r0 + nagranie_.probka(x - start));
  return start + nagranie_.czas(std::clamp(klatka, r0, r1) - r0);
}

void Glowica::ustaw(double x) {
  // In this order a NaN gives 0.
  playhead_ = std::min(std::max(0.0, x), montaz_.segments().editedDuration());
}

void Glowica::skocz(double x) {
  const double skad = playhead_;
  ustaw(x);
  otoczenie_.odtwarzacz.skok(skad, playhead_);
}

bool Glowica::naMaterial(std::optional<double> czas) {
  if (!czas) return false;
  const ListaFragmentow& segments = montaz_.segments();
  const double cel =
      std::min(segments.editedTime(nagranie_.probka(*czas), playhead_), segments.editedDuration());
  // Less than half a millisecond counts as being there already, and the player isn't disturbed.
  if (std::abs(cel - playhead_) <= 0.0005) return false;
  const double skad = playhead_;
  ustaw(cel);
  otoczenie_.odtwarzacz.przesunieto(skad, playhead_);
  return true;
}

}  // namespace muravel::interfejs
