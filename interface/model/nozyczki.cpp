/*
 * Changes a state of the edit by ranges of the recording: wytnij takes them out of the pieces,
 * przywroc puts back what is absent. Both move the ranges to frames first, build a new list beside
 * the old one, and store it only at the end, together with the marks of handmade edges and moved
 * pieces. Pieces may stand in another order than the recording's, so neighbours are recognised by
 * matching ends and starts.
 */
#include "interface/model/nozyczki.h"

namespace muravel::interfejs {
namespace {

Pokrycie naKlatkach(const Nagranie& nagranie, std::vector<ZakresProbek> zakresy) {
  for (auto& [poczatek, koniec] : zakresy)
    poczatek.nr = nagranie.doKlatki(poczatek.nr), koniec.nr = nagranie.doKlatki(koniec.nr);
  return Pokrycie(std::move(zakresy));
}

ZbiorProbek krawedzie(const std::vector<Seg>& fragmenty) {
  std::vector<std::int64_t> wynik;
  for (const Seg& seg : fragmenty)
    if (!seg.cisza) wynik.insert(wynik.end(), {seg.r0, seg.r1});
  return ZbiorProbek(std::move(wynik));
}

// Behind the material that precedes it in the recording; or before the piece that goes on from it,
// when nothing else leads up to it.
std::ptrdiff_t miejsceNa(ZakresProbek brak, const std::vector<Seg>& lista) {
  std::int64_t dotad = -1;
  std::ptrdiff_t miejsce = 0;
  for (std::ptrdiff_t i = 0; i < std::ssize(lista); ++i) {
    const Seg& seg = lista[static_cast<std::size_t>(i)];
    if (seg.cisza || seg.r1 > brak.poczatek.nr || seg.r1 <= dotad) continue;
    dotad = seg.r1;
    miejsce = i + 1;
  }
  if (dotad == brak.poczatek.nr) return miejsce;
  // Take a gap of 400–500 and the pieces 500–600, 0–100 in this order: the nearest earlier
  // material ends at 100, not at 400, so the gap goes before 500–600, which continues it.
  const auto dalszy = std::ranges::find_if(
      lista, [&](const Seg& seg) { return !seg.cisza && seg.r0 == brak.koniec.nr; });
  return dalszy == lista.end() ? miejsce : dalszy - lista.begin();
}

}  // namespace

ZakresProbek Nozyczki::klatki(ZakresProbek zakres) const {
  if (zakres.pusty()) return zakres;
  // What a range lacks to a full frame is added on both sides: with frames of 1920 samples,
  // 1000–1100 lacks 1820 and becomes 90–2010 before it goes onto frames. Without a grid klatka()
  // is 0 and nothing is added.
  const std::int64_t brakuje = std::max<std::int64_t>(nagranie_.klatka() - zakres.dlugosc(), 0);
  const std::int64_t koniec = std::min(zakres.koniec.nr + (brakuje + 1) / 2, nagranie_.dlugosc());
  return {{nagranie_.doKlatki(zakres.poczatek.nr - brakuje / 2)}, {nagranie_.doKlatki(koniec)}};
}

void Nozyczki::wytnij(StanMontazu& stan, std::vector<ZakresProbek> zakresy) const {
  const Pokrycie wyciete = naKlatkach(nagranie_, std::move(zakresy));

  std::vector<Seg> nowa, reszty;  // all pieces; what is left of those that were cut
  ZbiorProbek przeniesione = *stan.przeniesione;
  for (const Seg& seg : stan.segments) {
    const ZakresProbek calosc{{seg.r0}, {seg.r1}};
    if (seg.cisza || wyciete.ile(calosc) == 0) {
      nowa.push_back(seg);
      continue;
    }
    // Cutting 400–600 out of 0–1000 leaves 0–400 and 600–1000. Both count as moved if the whole
    // piece did.
    for (const auto& [poczatek, koniec] : wyciete.braki(calosc)) {
      nowa.push_back({poczatek.nr, koniec.nr});
      reszty.push_back(nowa.back());
      if (przeniesione.ma(seg.r0)) przeniesione.dodaj(poczatek.nr);
    }
  }
  if (nowa == stan.segments.lista()) return;
  // Taken before remnants are dropped, so each is judged against everything that the cut itself
  // left.
  const Pokrycie zostaje(nowa);
  std::erase_if(nowa, [&](const Seg& seg) {
    return seg.r1 - seg.r0 <= nagranie_.sampleRate() && std::ranges::count(reszty, seg) > 0 &&
           !slychac(seg, zostaje);
  });
  // Also true of an empty list: a cut that would leave no material changes nothing in the state.
  if (std::ranges::all_of(nowa, &Seg::cisza)) return;

  // Edges that are gone leave no marks behind; new ones are the user's own.
  const ZbiorProbek dotad = krawedzie(stan.segments.lista()), teraz = krawedzie(nowa);
  ZbiorProbek reczne = *stan.handMade;
  for (const std::int64_t krawedz : dotad.lista())
    if (!teraz.ma(krawedz)) reczne.usun(krawedz), przeniesione.usun(krawedz);
  // Remnants dropped above may have been marked as moved at starts that weren't edges before,
  // which the loop over the old edges doesn't reach.
  for (const Seg& reszta : reszty)
    if (!teraz.ma(reszta.r0)) przeniesione.usun(reszta.r0);
  for (const std::int64_t krawedz : teraz.lista())
    if (!dotad.ma(krawedz)) granice_.przepiszAutorstwo(reczne, krawedz, krawedz);
  stan.segments.zmien([&](std::vector<Seg>& lista) { lista = std::move(nowa); });
  stan.handMade = std::move(reczne);
  stan.przeniesione = std::move(przeniesione);
}

// Somebody still says something in a remnant: more than the part of a frame by which a cut misses a
// word.
bool Nozyczki::slychac(const Seg& reszta, const Pokrycie& zostaje) const {
  const Nagranie& n = nagranie_;
  const std::int64_t malo = std::max<std::int64_t>(n.klatka() / 2, n.sampleRate() / 100);
  // A word without a length gets najkrotszeSlowo from probkiSlowa, so the search starts that much
  // earlier to find it.
  for (int i = n.slowoKonczaceSiePo(n.czas(reszta.r0) - n.najkrotszeSlowo); i < n.ileSlow(); ++i) {
    const auto [poczatek, koniec] = n.probkiSlowa(i);
    if (poczatek.nr >= reszta.r1) return false;
    const std::int64_t ile = std::min(koniec.nr, reszta.r1) - std::max(poczatek.nr, reszta.r0);
    // The second test is for short words: with frames of 1920 samples at 48 000 Hz malo is 960,
    // more than a word of 480 samples can ever reach.
    if ((ile > malo || 2 * ile > koniec - poczatek) && tekst_.slychacSlowo(i, zostaje)) return true;
  }
  return false;
}

void Nozyczki::przywroc(StanMontazu& stan, std::vector<ZakresProbek> zakresy) const {
  const Pokrycie jest(stan.segments.lista()), cale = naKlatkach(nagranie_, std::move(zakresy));
  std::vector<ZakresProbek> braki;
  for (const ZakresProbek& z : cale.zakresy())
    std::ranges::copy(jest.braki(z), std::back_inserter(braki));
  if (braki.empty()) return;

  // What meets in the recording becomes one piece, but none reaches from one clip into the next.
  std::vector<std::int64_t> klipy;  // where they begin
  for (const KlipInfo& klip : nagranie_.projekt().info.klipy) {
    const std::int64_t r0 = klipy.emplace_back(nagranie_.doKlatki(klip.r0));
    const auto brak = std::ranges::find_if(
        braki, [&](const ZakresProbek& z) { return z.poczatek.nr < r0 && r0 < z.koniec.nr; });
    if (brak == braki.end()) continue;
    // The rest becomes a gap of its own, which the start of a later clip may split again.
    const ZakresProbek dalej{{r0}, std::exchange(brak->koniec, {r0})};
    braki.insert(brak + 1, dalej);
  }
  const auto spotyka = [&](const Seg& a, const Seg& b) {
    return !a.cisza && !b.cisza && a.r1 == b.r0 && std::ranges::count(klipy, b.r0) == 0;
  };
  std::vector<Seg> lista = stan.segments.lista();
  ZbiorProbek reczne = *stan.handMade, przeniesione = *stan.przeniesione;
  for (const ZakresProbek& brak : braki) {
    const auto tu =
        lista.insert(lista.begin() + miejsceNa(brak, lista), Seg{brak.poczatek.nr, brak.koniec.nr});
    // The piece behind is joined first, since erasing it leaves tu valid, while joining to the one
    // in front erases tu itself. 100–200 put between 0–100 and 200–300 becomes 100–300, then
    // 0–300.
    if (const auto po = tu + 1; po != lista.end() && spotyka(*tu, *po)) {
      reczne.usun(po->r0);
      if (przeniesione.usun(po->r0)) przeniesione.dodaj(tu->r0);
      tu->r1 = po->r1;
      lista.erase(po);
    }
    if (tu != lista.begin() && spotyka(tu[-1], *tu)) {
      reczne.usun(tu->r0);
      przeniesione.usun(tu->r0);
      tu[-1].r1 = tu->r1;
      lista.erase(tu);
    }
  }
  stan.segments.zmien([&](std::vector<Seg>& stara) { stara = std::move(lista); });
  stan.handMade = std::move(reczne);
  stan.przeniesione = std::move(przeniesione);
}

}  // namespace muravel::interfejs
