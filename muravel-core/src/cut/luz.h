// Slack: every cut gives back a little of what it removed, so that speech can breathe.
#pragma once
#include <functional>
#include <span>

#include "wspolne/pozycje.h"
#include "wspolne/rekordy.h"

namespace muravel {

struct ZasadyLuzu {
  double luz = 0;                   // seconds that an edge may move
  std::uint64_t czestotliwosc = 0;  // samples per second
  Probka koniec_nagrania;
  std::function<bool(Probka)> wolno_przesunac;  // false for edges that the user placed
  std::function<Probka(Probka)> wyrownaj;       // to the nearest allowed position, as video frames
  // A better place than `cel` in [od, ku], both included; may be left empty.
  std::function<std::optional<Probka>(Probka od, Probka ku, Probka cel)> dobierz_kotwice = {};
};

// Widened segments never meet each other's sound, leave the recording or move a fixed edge.
MapaLuzu przesuniecia_luzu(std::span<const Seg> segmenty, const ZasadyLuzu& zasady);

// Moves the edges that the map names. A segment that would turn empty stays as it was, and so does
// inserted silence.
std::vector<Seg> zastosuj_luz(const MapaLuzu& mapa, std::vector<Seg> segmenty);

}  // namespace muravel
