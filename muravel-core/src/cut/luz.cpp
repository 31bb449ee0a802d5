/*
 * Moves the edges of kept segments outwards into the gaps around them. przesuniecia_luzu works out
 * for each gap how far its two edges go and records the moved ones as pairs of old and new
 * position. zastosuj_luz looks segment edges up by their exact old position, so it needs the
 * segments that the map was made from.
 */
#include "cut/luz.h"

#include <map>

#include "wspolne/liczby.h"
#include "wspolne/pokrycie.h"

namespace muravel {
namespace {

// What is left of a stretch that the edit left out when its edges have moved into it.
ZakresProbek po_luzie(const ZakresProbek& luka, std::int64_t najwiecej, const ZasadyLuzu& zasady) {
  const auto [poczatek, koniec] = luka;
  const auto rusza = [&](Probka krawedz) {
    return krawedz > Probka{0} && krawedz < zasady.koniec_nagrania &&
           zasady.wolno_przesunac(krawedz);
  };
  const bool rusza_poczatek = rusza(poczatek), rusza_koniec = rusza(koniec);
  const bool obie = rusza_poczatek && rusza_koniec;
  // Two moving edges share the gap: 1000 samples with `najwiecej` 800 give 500 each, but 800 when
  // only one moves.
  const std::int64_t ile = std::min(luka.dlugosc() / (obie ? 2 : 1), najwiecej);

  // Aligning may lead out of the gap, hence the clamp.
  const auto wyrownana = [&](Probka cel) {
    return std::clamp(zasady.wyrownaj(cel), poczatek, koniec);
  };
  const auto przy_kotwicy = [&](Probka od, Probka ku, Probka cel) {
    const auto kotwica =
        zasady.dobierz_kotwice ? zasady.dobierz_kotwice(od, ku, cel) : std::nullopt;
    return wyrownana(std::clamp(kotwica.value_or(cel), od, ku));
  };

  ZakresProbek wynik = luka;
  if (rusza_poczatek) wynik.poczatek = przy_kotwicy(poczatek, poczatek + ile, poczatek + ile);
  if (rusza_koniec) wynik.koniec = przy_kotwicy(koniec - ile, koniec, koniec - ile);
  // Aligning can also push the edges past each other; the gap then closes near its middle.
  if (wynik.koniec < wynik.poczatek)
    wynik.poczatek = wynik.koniec = wyrownana(poczatek + luka.dlugosc() / 2);
  return wynik;
}

}  // namespace

MapaLuzu przesuniecia_luzu(std::span<const Seg> segmenty, const ZasadyLuzu& zasady) {
  const auto najwiecej =
      najblizsza_calkowita(static_cast<double>(zasady.czestotliwosc) * zasady.luz);
  MapaLuzu mapa;
  if (najwiecej <= 0) return mapa;
  for (const ZakresProbek& luka : Pokrycie(segmenty).braki({{0}, zasady.koniec_nagrania})) {
    const auto [poczatek, koniec] = luka;
    const ZakresProbek zostaje = po_luzie(luka, najwiecej, zasady);
    // A gap starts where a segment ends, so its start goes to the ends.
    if (poczatek < zostaje.poczatek) mapa.luzKonce.push_back({poczatek.nr, zostaje.poczatek.nr});
    if (zostaje.koniec < koniec) mapa.luzPoczatki.push_back({koniec.nr, zostaje.koniec.nr});
  }
  return mapa;
}

std::vector<Seg> zastosuj_luz(const MapaLuzu& mapa, std::vector<Seg> segmenty) {
  const auto przesuniecia = [](const std::vector<ParaProbek>& pary) {
    std::map<std::int64_t, std::int64_t> wynik;
    for (const ParaProbek& para : pary) wynik[para.pierwsza] = para.druga;
    return [wynik = std::move(wynik)](std::int64_t stara) {
      const auto para = wynik.find(stara);
      return para == wynik.end() ? stara : para->second;
    };
  };
  const auto poczatek = przesuniecia(mapa.luzPoczatki), koniec = przesuniecia(mapa.luzKonce);
  for (Seg& segment : segmenty) {
    if (segment.cisza || segment.r0 >= segment.r1) continue;
    const std::int64_t r0 = poczatek(segment.r0), r1 = koniec(segment.r1);
    // Where the moved edges would leave nothing of the segment, it keeps its old ones.
    if (r0 < r1) segment = {r0, r1};
  }
  return segmenty;
}

}  // namespace muravel
