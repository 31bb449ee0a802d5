/*
 * Finds the edge under the pointer: the pieces near it offer their two edges, and the nearest
 * offer wins. `pod` walks the pieces within `najdalej` px. An offer stands if the pointer is no
 * further outside than `margines` and no deeper inside than the word there (`zasiegSlowa`) and the
 * free middle allow. Word widths are measured on first need and kept in `szerokosci_` by word
 * number.
 */
#include "interface/edytor/malarze/uchwyty.h"

#include <cmath>

#include "interface/malarze/typo.h"

namespace muravel::interfejs {
namespace {

constexpr double najdalej = 72;  // px that an edge can reach
constexpr double najmniej = 14;

// How far an edge reaches out of its piece: less where pieces are narrow.
double margines(double szerokosc, double sasiad) {
  // The narrower neighbour sets the reach: 100 px gives 14, 30 px gives 6.6, and 12 px falls to
  // the floor of 2.
  const double q = std::min(szerokosc, sasiad);
  return std::max(2.0, std::min({najmniej, 0.22 * q, (q - 10) / 2}));
}

}  // namespace

std::optional<Krawedz> Uchwyty::pod(double x, const WidokOsi& widok, bool moznaPrzenosic) {
  struct Kandydat {
    double x;
    Krawedz krawedz;
  };
  std::vector<Kandydat> kandydaci;
  const ListaFragmentow& segments = model_.segments();
  const auto szerokosc = [&](int i) { return segments.dlugoscKlipu(i) * widok.pps; };

  int i = segments.fragmentDo(std::max(0.0, widok.czas(x - najdalej)));
  for (i = std::max(0, i - 1); i < segments.size(); ++i) {
    const double e = szerokosc(i), lewa = widok.x(segments.startKlipu(i)), prawa = lewa + e;
    if (lewa > x + najdalej) break;
    // Where pieces can be moved, 40% of the width stays free: at 100 px `wglab` is 30 instead of
    // 45.
    const double wolne = moznaPrzenosic ? std::max(srodek, 0.4 * e) : srodek;
    const double wglab = std::max(0.0, (e - wolne) / 2);
    const auto proponuj = [&](Strona strona, double gdzie, int sasiad, double odSrodka) {
      const double m = margines(e, segments.ma(sasiad) ? szerokosc(sasiad) : e);
      if (odSrodka < -m) return;  // outside
      if (odSrodka <= std::min(wglab, std::max(m, zasiegSlowa(i, strona, widok.pps))))
        kandydaci.push_back({gdzie, {i, strona}});
    };
    proponuj(Strona::poczatek, lewa, i - 1, x - lewa);
    proponuj(Strona::koniec, prawa, i + 1, prawa - x);
  }
  if (kandydaci.empty()) return std::nullopt;
  const Kandydat& najblizszy = *std::ranges::min_element(
      kandydaci, {}, [&](const Kandydat& k) { return std::abs(k.x - x); });
  // At a cut two edges lie upon each other: the pointer's side decides.
  const Strona strona = x < najblizszy.x ? Strona::koniec : Strona::poczatek;
  for (const Kandydat& k : kandydaci)
    if (std::abs(k.x - najblizszy.x) <= 0.5 && k.krawedz.strona == strona) return k.krawedz;
  return najblizszy.krawedz;
}

double Uchwyty::zasiegSlowa(int i, Strona strona, double pps) {
  const Seg& seg = model_.segments()[i];
  if (seg.cisza) return najmniej;
  const Nagranie& nagranie = model_.nagranie;
  const double od = nagranie.czas(seg.r0), po = nagranie.czas(seg.r1);
  const int slowo = strona == Strona::poczatek ? nagranie.firstWordOverlappingOrAfter(od)
                                               : nagranie.firstWordAtOrAfter(po) - 1;
  // No word lies in the piece, so its edge gets the plain reach.
  if (slowo < 0 || slowo >= nagranie.ileSlow() || nagranie.slowo(slowo).start >= po ||
      nagranie.slowo(slowo).end <= od)
    return najmniej;
  const auto [gdzie, nowe] = szerokosci_.try_emplace(slowo);
  if (nowe)
    gdzie->second =
        Tekst(QString::fromStdString(nagranie.slowo(slowo).w), Typo::murv(9.5)).szerokosc() + 8;
  // 72 px up to 80 pps, then 10 less per doubling: 62 at 160, 52 at 320, and no less than 34.
  const double granica =
      std::max(34.0, najdalej - 10 * std::max(0.0, std::log2(std::max(pps, 80.0) / 80)));
  return std::max(najmniej, std::min(gdzie->second, granica));
}

}  // namespace muravel::interfejs
