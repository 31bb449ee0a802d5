/*
 * Adds up what was heard. otworz starts a run with the clock, the edited time and a copy of the
 * pieces, and zamknij folds it into slyszane_. odsluchTeraz puts that, a run still going and the
 * counters of the history on top of the review stored in the project, and changes none of them.
 */
#include "interface/model/dziennik_odsluchu.h"

#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// The source samples that play between two edited times.
std::vector<ZakresProbek> surowe(const ListaFragmentow& segments, std::uint32_t sampleRate,
                                 double od, double to) {
  const auto probki = [&](double sekundy) { return nasycona<std::int64_t>(sekundy * sampleRate); };
  std::vector<ZakresProbek> wynik;
  for (int i = segments.fragmentDo(od); i < segments.size() && segments.startKlipu(i) < to; ++i) {
    const Seg& seg = segments[i];
    // Inserted silence counts its samples from 0, which would pass for the start of the source.
    if (seg.cisza) continue;
    const double start = segments.startKlipu(i);
    // At 48000 Hz, a piece with r0 = 96000 that starts at 10 s and plays from 12 s to 15 s gives
    // 192000 to 336000, or to r1 if that comes first.
    wynik.push_back({{seg.r0 + probki(std::max(od - start, 0.0))},
                     {std::min(seg.r1, seg.r0 + probki(to - start))}});
  }
  return wynik;
}

}  // namespace

// A run still open is replaced uncounted: zamknij has to come first.
void DziennikOdsluchu::otworz(double x) { bieg_ = Bieg{zegar_(), x, montaz_.segments()}; }

void DziennikOdsluchu::zamknij(double x) {
  slyszane_ = razemZBiegiem(x);
  bieg_.reset();
}

DziennikOdsluchu::Slyszane DziennikOdsluchu::razemZBiegiem(double x) const {
  Slyszane wynik = slyszane_;
  // Without a run this is 0, so the return below comes before bieg_ is read.
  const double minelo = bieg_ ? zegar_() - bieg_->poczatek : 0;
  if (minelo <= 0.05) return wynik;  // play and stop at once
  wynik.sekundy += minelo;
  std::ranges::copy(surowe(bieg_->segments, nagranie_.sampleRate(), bieg_->x, x),
                    std::back_inserter(wynik.zakresy));
  wynik.zakresy = scalone(std::move(wynik.zakresy));
  return wynik;
}

Odsluch DziennikOdsluchu::odsluchTeraz() const {
  const auto& montaz = nagranie_.projekt().montaz;
  Odsluch wynik = montaz && montaz->review ? *montaz->review : Odsluch();
  const auto [sekundy, nowe] = razemZBiegiem(glowica_.playhead());

  std::vector<ZakresProbek> zakresy = nowe;
  for (const auto& [od, to] : wynik.heard) zakresy.push_back({{od}, {to}});
  wynik.heard.clear();
  for (const ZakresProbek& zakres : scalone(std::move(zakresy)))
    wynik.heard.push_back({zakres.poczatek.nr, zakres.koniec.nr});

  wynik.playSeconds += sekundy;
  wynik.openSeconds += zegar_() - otwarto_;
  const Liczniki& liczniki = historia_.liczniki;
  wynik.boundaryMoves += liczniki.ruchyGranic;
  wynik.clipsKilled += liczniki.usunieteKlipy;
  wynik.splits += liczniki.podzialy;
  wynik.cutsRemoved += liczniki.usunieteCiecia;
  wynik.undos += liczniki.cofniecia;
  return wynik;
}

}  // namespace muravel::interfejs
