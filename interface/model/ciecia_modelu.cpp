/*
 * Finds the confidence of a cut by the place where slack and frames have put its edges. Queries go
 * through aktualne(), which keeps its tables until the slack changes, a frame grid comes or goes,
 * or dodaj empties them; then it builds them anew from the analysis and from dodane_.
 */
#include "interface/model/ciecia_modelu.h"

namespace muravel::interfejs {
namespace {

// The binary search needs the pairs ascending by first sample; a sample without a pair stays where
// it is.
std::int64_t przesunieta(const std::vector<ParaProbek>& pary, std::int64_t probka) {
  const auto para = std::ranges::lower_bound(pary, probka, {}, &ParaProbek::pierwsza);
  return para != pary.end() && para->pierwsza == probka ? para->druga : probka;
}

std::optional<double> znajdz(const std::vector<std::pair<std::int64_t, double>>& pewnosci,
                             std::int64_t probka) {
  const auto wpis = std::ranges::lower_bound(pewnosci, probka, {}, [](auto& p) { return p.first; });
  if (wpis == pewnosci.end() || wpis->first != probka) return std::nullopt;
  return wpis->second;
}

// Of several confidences for one sample the last one holds.
void uporzadkuj(std::vector<std::pair<std::int64_t, double>>& pewnosci) {
  const auto probka = [](const auto& para) { return para.first; };
  std::ranges::stable_sort(pewnosci, {}, probka);
  // Run backwards, unique keeps the last entry of each sample and packs what it keeps at the end,
  // so the front is erased: 5:0.2, 5:0.9, 8:0.4 becomes 5:0.9, 8:0.4. This needs the stable sort,
  // which keeps equal samples in order of entry.
  const auto zbedne = std::unique(pewnosci.rbegin(), pewnosci.rend(),
                                  [](auto& a, auto& b) { return a.first == b.first; });
  pewnosci.erase(pewnosci.begin(), zbedne.base());
}

}  // namespace

const CieciaModelu::Mapy& CieciaModelu::aktualne() const {
  const auto& luz = montaz_.stan().mapaLuzu;
  const bool siatka = nagranie_.siatka().has_value();
  if (mapy_.wersja != 0 && mapy_.luz == luz.wersja() && mapy_.siatka == siatka) return mapy_;

  const auto koniec = [&](std::int64_t p) {
    return przesunieta(luz->luzKonce, nagranie_.doKlatki(p));
  };
  const auto poczatek = [&](std::int64_t p) {
    return przesunieta(luz->luzPoczatki, nagranie_.doKlatki(p));
  };
  Mapy mapy;
  const auto& segmenty = nagranie_.analiza().segments;
  const auto& ciecia = nagranie_.analiza().cuts;
  // Cut k lies between segments k and k + 1: three segments take two cuts.
  for (std::size_t k = 0; k < ciecia.size() && k + 1 < segmenty.size(); ++k) {
    mapy.poKoncu.emplace_back(koniec(segmenty[k].r1), ciecia[k].conf);
    mapy.poPoczatku.emplace_back(poczatek(segmenty[k + 1].r0), ciecia[k].conf);
  }
  // These come after the analysis's cuts, so that they win at the same sample.
  for (const Ciecie& ciecie : dodane_) {
    mapy.poKoncu.emplace_back(koniec(ciecie.koniec), ciecie.pewnosc);
    mapy.poPoczatku.emplace_back(poczatek(ciecie.poczatek), ciecie.pewnosc);
  }
  uporzadkuj(mapy.poKoncu);
  uporzadkuj(mapy.poPoczatku);

  std::vector<std::int64_t> krawedzie;
  for (const Seg& seg : segmenty) {
    mapy.fragmenty.push_back({poczatek(seg.r0), koniec(seg.r1)});
    krawedzie.push_back(mapy.fragmenty.back().r0);
    krawedzie.push_back(mapy.fragmenty.back().r1);
  }
  mapy.krawedzie = ZbiorProbek(std::move(krawedzie));
  mapy.wersja = nowaWersja();
  mapy.luz = luz.wersja();
  mapy.siatka = siatka;
  return mapy_ = std::move(mapy);
}

std::optional<double> CieciaModelu::pewnoscPoKoncu(std::int64_t probka) const {
  return znajdz(aktualne().poKoncu, probka);
}

std::optional<double> CieciaModelu::pewnoscPoPoczatku(std::int64_t probka) const {
  return znajdz(aktualne().poPoczatku, probka);
}

// Both ends need a confidence, and the same one: 0.8 at `od` and 0.7 at `to` give nothing.
std::optional<double> CieciaModelu::pewnoscWyrwy(std::int64_t od, std::int64_t to) const {
  const auto pewnosc = pewnoscPoKoncu(od);
  return pewnosc && pewnoscPoPoczatku(to) == pewnosc ? pewnosc : std::nullopt;
}

void CieciaModelu::dodaj(const std::vector<Ciecie>& ciecia) {
  if (ciecia.empty()) return;
  dodane_.insert(dodane_.end(), ciecia.begin(), ciecia.end());
  // Version 0 makes the next query rebuild.
  mapy_ = {};
}

}  // namespace muravel::interfejs
