/*
 * Turns the analysis's confidence in its cuts and the user's own changes into colours for pieces
 * and joins, and into the list of pieces to look at. wyliczone() works this out at once for one
 * version of the edit and keeps it; the questions about moved pieces, confidence and piece colours
 * read from there. The kept values build on each other: first the moved pieces, then the joins,
 * then the colours and the list. Const methods fill this store, and no lock guards it.
 */
#include "interface/model/kolory.h"

namespace muravel::interfejs {
namespace {

constexpr std::uint32_t pewna = 0xFF00FF57, dobra = 0xFFBFFF00, wahanie = 0xFFFFD400,
                        slaba = 0xFFFF3030;

std::vector<bool> przestawione(const StanMontazu& stan) {
  std::vector<bool> wynik(stan.segments.lista().size());
  if (stan.przeniesione->empty()) return wynik;
  std::vector<int> naOsi;  // pauses aren't from the recording
  for (int i = 0; i < stan.segments.size(); ++i)
    if (!stan.segments[i].cisza) naOsi.push_back(i);
  std::vector<int> wZrodle = naOsi;
  // Stable, so pieces that start at the same sample keep their order and don't count as moved for
  // it. Starts 0, 200, 100 sort to pieces 0, 2, 1: places 1 and 2 differ, and of those two pieces
  // the ones whose start is in przeniesione are marked.
  std::ranges::stable_sort(wZrodle, {}, [&](int i) { return stan.segments[i].r0; });
  for (std::size_t k = 0; k < naOsi.size(); ++k)
    if (wZrodle[k] != naOsi[k] && stan.przeniesione->ma(stan.segments[wZrodle[k]].r0))
      wynik[static_cast<std::size_t>(wZrodle[k])] = true;
  return wynik;
}

// A missing side counts as 1: 0.4 and nothing give 0.4. Two missing sides give nothing.
std::optional<double> nizsza(std::optional<double> a, std::optional<double> b) {
  if (!a && !b) return std::nullopt;
  return std::min({a.value_or(1), b.value_or(1), 1.0});
}

}  // namespace

const Kolory::Wyliczone& Kolory::wyliczone() const {
  if (wyliczone_.wersja == montaz_.wersja()) return wyliczone_;
  // In this order: each uses the one before.
  wyliczone_.wersja = montaz_.wersja();
  // The version is set by now, and must be: znajdzPewnosc() asks czyPrzestawiony(), which calls
  // this method again and would otherwise recurse without end.
  wyliczone_.przestawione = przestawione(montaz_.stan());
  const int ile = montaz_.segments().size();
  wyliczone_.styki.clear();
  for (int i = 0; i <= ile; ++i) wyliczone_.styki.push_back(znajdzPewnosc(i));
  wyliczone_.kolory.clear();
  for (int i = 0; i < ile; ++i) {
    const auto pewnosc = nizsza(pewnoscKoloru(i), pewnoscKoloru(i + 1));
    wyliczone_.kolory.push_back(czyPrzestawiony(i) ? reczny : pewnosc ? barwa(*pewnosc) : nieznany);
  }
  wyliczone_.flagged = doPrzegladu();
  return wyliczone_;
}

bool Kolory::czyPrzestawiony(int i) const {
  return montaz_.segments().ma(i) && wyliczone().przestawione[static_cast<std::size_t>(i)];
}

// Cuts are known by their confidence: a join whose sides carry the same one is that cut.
std::optional<double> Kolory::pewnoscMiedzy(int i, int j) const {
  const std::int64_t koniec = montaz_.segments()[i].r1, poczatek = montaz_.segments()[j].r0;
  if (const auto pewnosc = ciecia_.pewnoscWyrwy(koniec, poczatek)) return pewnosc;
  // One side was trimmed by hand: the other one still tells.
  if (poczatek < koniec || czyPrzestawiony(i) || czyPrzestawiony(j)) return std::nullopt;
  const ZbiorProbek& reczne = *montaz_.stan().handMade;
  if (const auto pewnosc = ciecia_.pewnoscPoKoncu(koniec); pewnosc && reczne.ma(poczatek))
    return pewnosc;
  return reczne.ma(koniec) ? ciecia_.pewnoscPoPoczatku(poczatek) : std::nullopt;
}

std::optional<double> Kolory::pewnoscStyku(int i) const {
  const ListaFragmentow& segments = montaz_.segments();
  if (!segments.ma(i - 1) || !segments.ma(i) || segments[i - 1].cisza || segments[i].cisza)
    return std::nullopt;
  return pewnoscKoloru(i);
}

std::optional<double> Kolory::pewnoscKoloru(int i) const {
  return montaz_.segments().ma(i) ? wyliczone().styki[static_cast<std::size_t>(i)] : std::nullopt;
}

std::optional<double> Kolory::znajdzPewnosc(int i) const {
  const ListaFragmentow& segments = montaz_.segments();
  // With a piece, a pause and a piece, joins 1 and 2 both look past the pause and get the
  // confidence between pieces 0 and 2. At either end of the edit one side finds no piece, so there
  // is nothing.
  int lewy = i - 1, prawy = i;
  while (segments.ma(lewy) && segments[lewy].cisza) --lewy;
  while (segments.ma(prawy) && segments[prawy].cisza) ++prawy;
  if (!segments.ma(lewy) || !segments.ma(prawy)) return std::nullopt;
  return pewnoscMiedzy(lewy, prawy);
}

// Asks pewnoscStyku(), not pewnoscKoloru(), so a doubtful cut with a pause in it doesn't put a
// piece on the review list.
std::optional<double> Kolory::pewnoscKlipu(int i) const {
  return nizsza(pewnoscStyku(i), pewnoscStyku(i + 1));
}

bool Kolory::stykReczny(int i) const {
  const ListaFragmentow& segments = montaz_.segments();
  const ZbiorProbek& reczne = *montaz_.stan().handMade;
  return segments.ma(i - 1) && segments.ma(i) &&
         (reczne.ma(segments[i].r0) || reczne.ma(segments[i - 1].r1));
}

std::uint32_t Kolory::barwa(double pewnosc) const {
  const Progi& progi = nagranie_.analiza().thresholds;
  if (pewnosc >= progi.pewne) return pewna;
  if (pewnosc >= progi.dobre) return dobra;
  return pewnosc >= progi.wahanie ? wahanie : slaba;
}

std::uint32_t Kolory::pilniejsza(std::uint32_t a, std::uint32_t b) {
  // The later in this row, the more urgent: dobra and reczny give reczny. A new colour needs its
  // place here, because one that isn't found ranks above them all.
  static constexpr std::uint32_t odNajslabszej[] = {0,      nieznany, pewna, dobra,
                                                    reczny, wahanie,  slaba};
  return std::ranges::max(a, b, {}, [](auto k) { return std::ranges::find(odNajslabszej, k); });
}

std::uint32_t Kolory::kolorKlipu(int i) const {
  return montaz_.segments().ma(i) ? wyliczone().kolory[static_cast<std::size_t>(i)] : nieznany;
}

std::optional<std::uint32_t> Kolory::barwaStyku(int i) const {
  if (stykReczny(i)) return reczny;
  if (const auto pewnosc = pewnoscKoloru(i)) return barwa(*pewnosc);
  const bool styk = montaz_.segments().ma(i - 1) && montaz_.segments().ma(i);
  if (styk && !ciecia_.empty()) return reczny;  // not one of the analysis's cuts
  return std::nullopt;
}

// Refers to the store, which the first question after a change of the edit fills anew, so don't
// hold it across edits.
const std::vector<int>& Kolory::flagged() const { return wyliczone().flagged; }

std::vector<int> Kolory::doPrzegladu() const {
  const Analiza& analiza = nagranie_.analiza();
  std::vector<ZakresProbek> wskazane;  // by the analysis, which counts its own pieces
  for (const std::uint32_t k : analiza.noSpeech)
    if (k < analiza.segments.size())
      wskazane.push_back({{analiza.segments[k].r0}, {analiza.segments[k].r1}});
  wskazane = scalone(std::move(wskazane));

  std::vector<int> wynik;
  for (int i = 0; i < montaz_.segments().size(); ++i) {
    const auto& [r0, r1, cisza] = montaz_.segments()[i];
    const Probka srodek{r0 + (r1 - r0) / 2};
    // The first marked range that ends after the middle of the piece, which needs the ranges in
    // order. An end is outside: a middle of 2000 is in 2000..2500, but not in 1500..2000.
    const auto zakres = std::ranges::upper_bound(wskazane, srodek, {}, &ZakresProbek::koniec);
    const bool wskazany = !cisza && zakres != wskazane.end() && zakres->poczatek <= srodek;
    const auto pewnosc = pewnoscKlipu(i);
    if (wskazany || (pewnosc && *pewnosc < analiza.thresholds.dobre)) wynik.push_back(i);
  }
  return wynik;
}

}  // namespace muravel::interfejs
