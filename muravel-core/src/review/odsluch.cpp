/*
 * Turns a review log into listening statistics for an edit. The heard pairs of samples become one
 * Pokrycie, which is then asked twice: about each segment as a whole, and about the ends that meet
 * at each junction. The log's own counters are copied over at the end.
 */
#include "review/odsluch.h"

#include <algorithm>
#include <cmath>

#include "wspolne/pokrycie.h"

namespace muravel {
namespace {

bool prawie_caly(const Pokrycie& uslyszane, const ZakresProbek& zakres) {
  // An empty range counts as heard, which also avoids dividing zero by zero.
  return zakres.pusty() ||
         static_cast<double>(uslyszane.ile(zakres)) / static_cast<double>(zakres.dlugosc()) >= 0.9;
}

bool niepewny(double styk, std::span<const Cut> cuts, double dobre) {
  const auto odleglosc = [styk](const Cut& cut) { return std::abs(cut.out - styk); };
  // Only the nearest cut decides: beside a junction at 10.0 s, a confident cut at 10.1 hides a
  // doubtful one at 10.2.
  const auto najblizszy = std::ranges::min_element(cuts, {}, odleglosc);
  return najblizszy != cuts.end() && odleglosc(*najblizszy) <= 0.25 && najblizszy->conf < dobre;
}

}  // namespace

StatystykiOdsluchu statystyki_odsluchu(const ReviewLog& dziennik, std::span<const Seg> segmenty,
                                       std::span<const Cut> cuts, double dobre,
                                       std::uint64_t czestotliwosc) {
  std::vector<ZakresProbek> odsluchane;
  for (const ParaProbek& para : dziennik.heard)
    odsluchane.push_back({{para.pierwsza}, {para.druga}});
  const Pokrycie uslyszane(std::move(odsluchane));
  StatystykiOdsluchu wynik;

  std::int64_t zachowanych = 0, uslyszanych = 0;
  for (const Seg& segment : segmenty) {
    const ZakresProbek zakres{{segment.r0}, {segment.r1}};
    zachowanych += zakres.dlugosc();
    uslyszanych += uslyszane.ile(zakres);
  }
  wynik.kept_seconds = static_cast<double>(zachowanych) / czestotliwosc;
  wynik.heard_seconds = static_cast<double>(uslyszanych) / czestotliwosc;
  // With nothing kept, coverage stays 0 instead of becoming NaN.
  if (zachowanych > 0)
    wynik.coverage = static_cast<double>(uslyszanych) / static_cast<double>(zachowanych);

  // A quarter of a second in samples: 11025 at 44100 Hz. A shorter segment is tested as a whole.
  const auto najdalej = static_cast<std::int64_t>(czestotliwosc / 4);
  // Begins at 1, as a junction needs two segments: n segments give n - 1 characters of the mask.
  for (std::size_t i = 1; i < segmenty.size(); ++i) {
    const Seg &przed = segmenty[i - 1], &po = segmenty[i];
    const bool uslyszany =
        prawie_caly(uslyszane, {{std::max(przed.r0, przed.r1 - najdalej)}, {przed.r1}}) &&
        prawie_caly(uslyszane, {{po.r0}, {std::min(po.r1, po.r0 + najdalej)}});
    const bool watpliwy = niepewny(static_cast<double>(przed.r1) / czestotliwosc, cuts, dobre);
    ++wynik.junctions;
    wynik.junctions_heard += uslyszany;
    wynik.junctions_heard_mask += uslyszany ? '1' : '0';
    wynik.uncertain += watpliwy;
    wynik.uncertain_heard += watpliwy && uslyszany;
  }

  wynik.play_seconds = dziennik.playSeconds;
  wynik.open_seconds = dziennik.openSeconds;
  wynik.boundary_moves = dziennik.boundaryMoves;
  wynik.clips_killed = dziennik.clipsKilled;
  wynik.splits = dziennik.splits;
  wynik.cuts_removed = dziennik.cutsRemoved;
  wynik.undos = dziennik.undos;
  wynik.variants_opened = dziennik.variantsOpened;
  return wynik;
}

}  // namespace muravel
