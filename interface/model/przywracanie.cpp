/*
 * Finds the ranges of samples in which some words are spoken, with the speech and pauses around
 * them. mowaSlow widens the words' span a little and gives it to slowo for one word or to fraza
 * for several. Both ask the core for runs of speech in a larger window and trim the silence at the
 * edges of what they find. If that leaves nothing, the plain span is used. The minimal pieces from
 * poczatki are appended at the end, so the result isn't in order of time.
 */
#include "interface/model/przywracanie.h"

#include "interface/bridge/wywolania.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// Everything here works on seconds of the source; the ends become samples by truncation.
class Przywracanie {
 public:
  Przywracanie(const Nagranie& nagranie, const Otoczenie& otoczenie)
      : nagranie_(nagranie), otoczenie_(otoczenie) {}

  std::vector<ZakresProbek> slowo(ZakresProbek zakres) const;
  std::vector<ZakresProbek> fraza(ZakresProbek zakres) const;

 private:
  Probka probka(double czas) const {
    return {nasycona<std::int64_t>(czas * nagranie_.sampleRate())};
  }
  Probka koniec() const { return probka(nagranie_.analiza().duration); }
  std::vector<Bieg> biegiMowy(ZakresProbek zakres) const;
  std::vector<Bieg> niecisze(double od, double to, double najkrotszaCisza) const;
  std::optional<Bieg> bezCiszyNaKrawedziach(double od, double to) const;

  const Nagranie& nagranie_;
  const Otoczenie& otoczenie_;
};

std::vector<Bieg> Przywracanie::biegiMowy(ZakresProbek zakres) const {
  // A failure is reported and becomes an empty list: slowo then leaves its edges where they are,
  // and fraza looks between the silences instead.
  try {
    return rdzen::biegiMowy(nagranie_.id(), {.poczatek = zakres.poczatek.nr,
                                             .koniec = zakres.koniec.nr,
                                             .prog = 0.15,
                                             .najkrotszy = 0.12});
  } catch (const std::exception& blad) {
    otoczenie_.awaria("biegi mowy", blad);
    return {};
  }
}

// What lies between silences of at least that length.
std::vector<Bieg> Przywracanie::niecisze(double od, double to, double najkrotszaCisza) const {
  // With 10 to 14, silences at 11–11.2 and 12–12.5 and a minimum of 0.35, this gives 10–12 and
  // 12.5–14. A silence that covers the start adds no piece, and one that reaches past the end
  // leaves no last piece.
  std::vector<Bieg> wynik;
  for (const Cisza& cisza : nagranie_.ciszeW(od, to)) {
    if (cisza.end - cisza.start < najkrotszaCisza) continue;
    if (cisza.start > od) wynik.push_back({od, std::min(cisza.start, to)});
    od = std::max(od, cisza.end);
  }
  if (od < to) wynik.push_back({od, to});
  return wynik;
}

// At most 0.06 s of the silence before speech stays, and 0.12 s of that after it.
std::optional<Bieg> Przywracanie::bezCiszyNaKrawedziach(double od, double to) const {
  const std::vector<Cisza> cisze = nagranie_.ciszeW(od, to);
  // For 10 to 12 with silences at 9.5–10.5 and 11.7–12.4 the result is 10.44 to 11.82. If one
  // silence covers everything, the two edges pass each other and nothing is returned.
  for (const Cisza& c : cisze)
    if (c.start <= od + 0.000001 && od < c.end) od = std::max(od, c.end - 0.06);
  for (const Cisza& c : cisze)
    if (c.end >= to - 0.000001 && c.start < to) to = std::min(to, c.start + 0.12);
  if (od < to) return Bieg{od, to};
  return std::nullopt;
}

// An edge inside a run of speech reaches up to 0.4 s further along it.
std::vector<ZakresProbek> Przywracanie::slowo(ZakresProbek zakres) const {
  constexpr double zasieg = 0.4;
  double od = nagranie_.czas(zakres.poczatek.nr), to = nagranie_.czas(zakres.koniec.nr);
  // Rounded up, unlike the other ends, so that the window doesn't fall short of the full reach.
  const Probka najpozniej{
      nasycona<std::int64_t>(std::ceil((to + zasieg) * nagranie_.sampleRate()))};
  const ZakresProbek okno{std::max(probka(od - zasieg), Probka{0}), std::min(koniec(), najpozniej)};
  // A word at 10–10.5 in a run at 9.8–11.2 becomes 9.8–10.9: the start stops at the run, the end
  // at the reach. An edge that lies in a pause or exactly on the border of a run stays.
  for (const Bieg& bieg : biegiMowy(okno)) {
    if (bieg.start < od && od < bieg.end) od = std::max(od - zasieg, bieg.start);
    if (bieg.start < to && to < bieg.end) to = std::min(to + zasieg, bieg.end);
  }
  std::vector<ZakresProbek> wynik;
  // Pauses shorter than 0.35 s stay inside a piece; longer ones split it.
  for (const Bieg& czesc : niecisze(od, to, 0.35)) {
    const auto mowa = bezCiszyNaKrawedziach(czesc.start, czesc.end);
    if (mowa) wynik.push_back({probka(mowa->start), probka(mowa->end)});
  }
  return wynik;
}

std::vector<ZakresProbek> Przywracanie::fraza(ZakresProbek zakres) const {
  const double od = nagranie_.czas(zakres.poczatek.nr), to = nagranie_.czas(zakres.koniec.nr);
  const std::int64_t wokol = probka(1.5).nr;
  const ZakresProbek okno{std::max(zakres.poczatek - wokol, Probka{0}),
                          std::min(koniec(), zakres.koniec + wokol)};
  std::vector<Bieg> biegi = biegiMowy(okno);
  if (biegi.empty()) {
    // A minimum of 0 makes every silence a border. The scraps of 0.05 s or less that this leaves
    // between silences are dropped.
    biegi = niecisze(nagranie_.czas(okno.poczatek.nr), nagranie_.czas(okno.koniec.nr), 0);
    std::erase_if(biegi, [](const Bieg& b) { return b.end - b.start <= 0.05; });
  }
  const auto odleglosc = [&](const Bieg& b) {
    return std::min(std::abs(b.start - to), std::abs(b.end - od));
  };
  // The nearest run counts only if none overlaps the words. It has to be found before anything is
  // erased, and is copied because the iterator points into the vector being replaced.
  const auto najblizszy = std::ranges::min_element(biegi, {}, odleglosc);
  const auto wZakresie = [&](const Bieg& b) { return b.end > od && b.start < to; };
  if (std::ranges::none_of(biegi, wZakresie)) {
    if (najblizszy != biegi.end()) biegi = {Bieg(*najblizszy)};
  } else {
    std::erase_if(biegi, std::not_fn(wZakresie));
  }

  std::vector<ZakresProbek> wynik;
  for (const Bieg& bieg : biegi) {
    // Widened by as much silence as the trimming lets stay, so a run at 10–11 is tried as
    // 9.94–11.12. The window then limits it.
    const auto mowa = bezCiszyNaKrawedziach(bieg.start - 0.06, bieg.end + 0.12);
    if (!mowa) continue;
    const ZakresProbek nowy{std::max(probka(mowa->start), okno.poczatek),
                            std::min(probka(mowa->end), okno.koniec)};
    if (nowy.pusty()) continue;
    // Pieces at most 0.9 s apart, or overlapping, become one with the pause kept inside. The
    // maximum keeps the end from moving back when the later piece ends first.
    if (!wynik.empty() && nagranie_.czas(nowy.poczatek - wynik.back().koniec) <= 0.9)
      wynik.back().koniec = std::max(wynik.back().koniec, nowy.koniec);
    else
      wynik.push_back(nowy);
  }
  return wynik;
}

// Enough of each word for it to count as kept, without cuts in short pauses between them.
std::vector<ZakresProbek> poczatki(const Nagranie& n, int pierwsze, int ostatnie) {
  constexpr double najdluzszaPauza = 0.9;
  std::vector<ZakresProbek> wynik;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    const auto [start, end] = n.zasiegSlowa(i);
    // A word at 3.0–4.2 gives 3.0–3.5, unless najkrotszeSlowo asks for more; a shorter word is
    // taken whole, but never less than najkrotszeSlowo.
    const ZakresProbek slowo{
        {nasycona<std::int64_t>(start * n.sampleRate())},
        {n.probka(std::max(std::min(end, start + 0.5), start + n.najkrotszeSlowo))}};
    // After a short pause the last range is stretched to this word, so it takes in the rest of the
    // previous one too.
    if (i > pierwsze && start - n.zasiegSlowa(i - 1).end <= najdluzszaPauza)
      wynik.back().koniec = slowo.koniec;
    else
      wynik.push_back(slowo);
  }
  return wynik;
}

}  // namespace

std::vector<ZakresProbek> mowaSlow(const Nagranie& nagranie, const Otoczenie& otoczenie,
                                   int pierwsze, int ostatnie) {
  const auto [przed, po] = nagranie.miedzySasiadami(pierwsze, ostatnie);
  // Up to 0.12 s on each side, but not beyond the limits that miedzySasiadami gives.
  const ZakresProbek zakres{
      {nagranie.probka(std::max(przed, nagranie.zasiegSlowa(pierwsze).start - 0.12))},
      {nagranie.probka(std::min(po, nagranie.zasiegSlowa(ostatnie).end + 0.12))}};
  const Przywracanie przywracanie(nagranie, otoczenie);
  std::vector<ZakresProbek> wynik =
      pierwsze == ostatnie ? przywracanie.slowo(zakres) : przywracanie.fraza(zakres);
  if (wynik.empty()) wynik = {zakres};
  std::ranges::copy(poczatki(nagranie, pierwsze, ostatnie), std::back_inserter(wynik));
  return wynik;
}

}  // namespace muravel::interfejs
