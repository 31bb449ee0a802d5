#include "interface/model/edycja_tekstem.h"

#include <functional>
#include <ranges>

#include "interface/bridge/wywolania.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// From the end of the word before these words to the start of the one after them.
Zasieg miedzySasiadami(const Nagranie& nagranie, int pierwsze, int ostatnie) {
  return {pierwsze > 0 ? nagranie.zasiegSlowa(pierwsze - 1).end : 0,
          ostatnie + 1 < nagranie.ileSlow() ? nagranie.zasiegSlowa(ostatnie + 1).start
                                            : nagranie.analiza().duration};
}

// Some recognisers give words without a length: of them this much is cut, and comes back.
constexpr double najkrotszeSlowo = 0.01;

}  // namespace

// The edit while words go and come. Nothing of it shows before it is complete. On a film all ranges
// are moved to its frames.
class EdycjaTekstem::Praca {
 public:
  explicit Praca(const EdycjaTekstem& edycja) : e_(edycja), stan(edycja.montaz_.stan()) {}

  void wytnij(std::vector<ZakresProbek> zakresy);
  void przywroc(std::vector<ZakresProbek> zakresy);

  // Takes earlier changes back, the newest first: those that `ktore` wants, if `dobrze` agrees with
  // what would be kept then.
  bool cofnijSlady(const std::function<bool(const Slad&)>& ktore,
                   const std::function<bool(const Slad&, const Pokrycie&)>& dobrze);

  // What comes back with removed words, and with a removed stretch.
  std::vector<ZakresProbek> zeSlowami(int pierwsze, int ostatnie);
  std::vector<ZakresProbek> zLuki(ZakresProbek luka);

 private:
  ZakresProbek naKlatkach(ZakresProbek zakres) const;
  std::vector<ZakresProbek> przywracane(std::vector<ZakresProbek> zakresy) const;
  ZakresProbek miejsce(int pierwsze, int ostatnie, const Pokrycie& skad) const;
  std::vector<ZakresProbek> slowa(int pierwsze, int ostatnie) const;
  std::vector<ZakresProbek> modelowo(ZakresProbek zakres, SposobPrzywracania jak,
                                     ZakresProbek miejsce, std::vector<ZakresProbek> koniecznie);
  ZakresProbek zakresSlowa(int i) const;
  bool mowi(int i, const Pokrycie& tam) const;
  bool slychac(ZakresProbek reszta, const Pokrycie& zostaje) const;

  const EdycjaTekstem& e_;

 public:
  StanMontazu stan;
  std::vector<CieciaModelu::Ciecie> ciecia;  // new ones between restored ranges
};

ZakresProbek EdycjaTekstem::Praca::naKlatkach(ZakresProbek zakres) const {
  return {{e_.nagranie_.doKlatki(zakres.poczatek.nr)}, {e_.nagranie_.doKlatki(zakres.koniec.nr)}};
}

// Each is a frame long at least.
std::vector<ZakresProbek> EdycjaTekstem::Praca::przywracane(
    std::vector<ZakresProbek> zakresy) const {
  const Probka koniec{e_.nagranie_.dlugosc()};
  for (ZakresProbek& z : zakresy) {
    if (z.pusty()) continue;
    const std::int64_t brakuje = std::max<std::int64_t>(e_.nagranie_.klatka() - z.dlugosc(), 0);
    z = naKlatkach({z.poczatek - brakuje / 2, std::min(z.koniec + (brakuje + 1) / 2, koniec)});
  }
  return scalone(std::move(zakresy));
}

ZakresProbek EdycjaTekstem::Praca::zakresSlowa(int i) const {
  const auto [start, end] = e_.nagranie_.zasiegSlowa(i);
  return {{e_.nagranie_.probka(start)},
          {e_.nagranie_.probka(std::max(end, start + najkrotszeSlowo))}};
}

// A word says something there: it is more than the rest that a cut beside it has left.
bool EdycjaTekstem::Praca::mowi(int i, const Pokrycie& tam) const {
  const ZakresProbek slowo = zakresSlowa(i);
  const std::int64_t ile = tam.ilePokryte(slowo);
  return ile > e_.nagranie_.sampleRate() / 10 || 2 * ile > slowo.dlugosc();
}

// Somebody still says something in a remnant, more than the part of a frame by which a cut misses a
// word.
bool EdycjaTekstem::Praca::slychac(ZakresProbek reszta, const Pokrycie& zostaje) const {
  const Nagranie& n = e_.nagranie_;
  const std::int64_t malo = std::max<std::int64_t>(n.klatka() / 2, n.sampleRate() / 100);
  // It may go on in another piece, after a split.
  const ZakresProbek calosc =
      *std::ranges::upper_bound(zostaje.zakresy(), reszta.poczatek, {}, &ZakresProbek::koniec);
  const Pokrycie tu(std::array{Seg{calosc.poczatek.nr, calosc.koniec.nr}});
  for (int i = n.slowoKonczaceSiePo(n.czas(reszta.poczatek.nr) - najkrotszeSlowo); i < n.ileSlow();
       ++i) {
    const ZakresProbek slowo = zakresSlowa(i);
    if (slowo.poczatek >= reszta.koniec) return false;
    const std::int64_t ile =
        std::min(slowo.koniec, reszta.koniec) - std::max(slowo.poczatek, reszta.poczatek);
    if ((ile > malo || 2 * ile > slowo.dlugosc()) && mowi(i, tu) &&
        e_.tekst_.slowoZostaje(i, zostaje))
      return true;
  }
  return false;
}

void EdycjaTekstem::Praca::wytnij(std::vector<ZakresProbek> zakresy) {
  for (ZakresProbek& z : zakresy) z = naKlatkach(z);
  zakresy = scalone(std::move(zakresy));

  std::vector<Seg> nowa, reszty;  // all pieces; what is left of those that were cut
  const auto dodaj = [&](std::int64_t od, std::int64_t to) {
    if (od >= to) return;
    nowa.push_back({od, to});
    reszty.push_back({od, to});
  };
  ZbiorProbek przeniesione = *stan.przeniesione;
  for (const Seg& seg : stan.segments) {
    auto z = std::ranges::upper_bound(zakresy, Probka{seg.r0}, {}, &ZakresProbek::koniec);
    if (seg.cisza || z == zakresy.end() || z->poczatek.nr >= seg.r1) {
      nowa.push_back(seg);
      continue;
    }
    const std::size_t pierwsza = reszty.size();
    std::int64_t od = seg.r0;
    for (; z != zakresy.end() && z->poczatek.nr < seg.r1; ++z) {
      dodaj(od, z->poczatek.nr);
      od = z->koniec.nr;
    }
    dodaj(od, seg.r1);
    if (przeniesione.ma(seg.r0))
      for (const Seg& reszta : std::span(reszty).subspan(pierwsza)) przeniesione.dodaj(reszta.r0);
  }

  // A remnant that nobody would miss goes with the cut.
  const Pokrycie zostaje(nowa);
  const auto zbedna = [&](const Seg& reszta) {
    return reszta.r1 - reszta.r0 <= e_.nagranie_.sampleRate() &&
           !slychac({{reszta.r0}, {reszta.r1}}, zostaje);
  };
  std::erase_if(reszty, std::not_fn(zbedna));
  std::erase_if(nowa, [&](const Seg& seg) { return std::ranges::count(reszty, seg) > 0; });
  if (std::ranges::all_of(nowa, &Seg::cisza)) return;

  // Edges that are gone leave no marks behind; new ones are the user's own.
  std::vector<std::int64_t> krawedzie;
  for (const Seg& seg : nowa)
    if (!seg.cisza) krawedzie.insert(krawedzie.end(), {seg.r0, seg.r1});
  const ZbiorProbek sa(std::move(krawedzie));
  ZbiorProbek reczne = *stan.handMade;
  for (const Seg& seg : stan.segments) {
    if (seg.cisza) continue;
    for (const std::int64_t krawedz : {seg.r0, seg.r1})
      if (!sa.ma(krawedz)) reczne.usun(krawedz);
    if (!sa.ma(seg.r0)) przeniesione.usun(seg.r0);
  }
  for (const Seg& seg : nowa) {
    if (seg.cisza) continue;
    const auto ciecie =
        std::ranges::lower_bound(zakresy, Probka{seg.r1}, {}, &ZakresProbek::poczatek);
    if (ciecie != zakresy.end() && ciecie->poczatek.nr == seg.r1)
      e_.granice_.przepiszAutorstwo(reczne, seg.r1, seg.r1);
    const auto po = std::ranges::lower_bound(zakresy, Probka{seg.r0}, {}, &ZakresProbek::koniec);
    if (po != zakresy.end() && po->koniec.nr == seg.r0)
      e_.granice_.przepiszAutorstwo(reczne, seg.r0, seg.r0);
  }
  if (nowa == stan.segments.lista()) return;
  stan.segments.zmien([&](std::vector<Seg>& lista) { lista = std::move(nowa); });
  stan.handMade = std::move(reczne);
  stan.przeniesione = std::move(przeniesione);
}

void EdycjaTekstem::Praca::przywroc(std::vector<ZakresProbek> zakresy) {
  if (zakresy.empty()) return;
  const std::vector<Seg>& lista = stan.segments.lista();
  // Where material ends in the source, and behind which piece that is.
  std::vector<std::pair<std::int64_t, std::size_t>> konce;
  for (std::size_t i = 0; i < lista.size(); ++i)
    if (!lista[i].cisza) konce.emplace_back(lista[i].r1, i + 1);
  std::ranges::sort(konce);
  konce.erase(std::ranges::unique(konce, {}, &std::pair<std::int64_t, std::size_t>::first).begin(),
              konce.end());

  // What is missing goes to the piece that it continues, or that continues it; else after the
  // material that precedes it in the source.
  std::vector<std::pair<std::size_t, ZakresProbek>> wstawiane;
  const auto wstaw = [&](ZakresProbek brak) {
    if (brak.pusty()) return;
    const auto dalsze = std::ranges::upper_bound(konce, brak.poczatek.nr, {},
                                                 &std::pair<std::int64_t, std::size_t>::first);
    std::size_t gdzie = dalsze == konce.begin() ? 0 : dalsze[-1].second;
    if (gdzie == 0 || lista[gdzie - 1].r1 != brak.poczatek.nr) {
      const auto dalszy = std::ranges::find_if(
          lista, [&](const Seg& seg) { return !seg.cisza && seg.r0 == brak.koniec.nr; });
      if (dalszy != lista.end()) gdzie = static_cast<std::size_t>(dalszy - lista.begin());
    }
    wstawiane.emplace_back(gdzie, brak);
  };
  const std::vector<ZakresProbek> zostaje = Pokrycie(lista).zakresy();
  for (const ZakresProbek& zakres : przywracane(std::move(zakresy))) {
    Probka od = zakres.poczatek;
    auto z = std::ranges::upper_bound(zostaje, od, {}, &ZakresProbek::koniec);
    for (; z != zostaje.end() && z->poczatek < zakres.koniec; ++z) {
      wstaw({od, z->poczatek});
      od = z->koniec;
    }
    wstaw({od, zakres.koniec});
  }
  std::ranges::sort(wstawiane);

  // Neighbours that it meets in the source become one piece with it, but no piece reaches from one
  // recording into the next.
  std::vector<Seg> nowa;
  nowa.reserve(lista.size() + wstawiane.size());
  ZbiorProbek reczne = *stan.handMade, przeniesione = *stan.przeniesione;
  bool wstawiony = false, odNowego = false;  // the last one; and it begins with such a one
  const auto dodaj = [&](const Seg& seg, bool nowy) {
    const bool spotyka = !nowa.empty() && !nowa.back().cisza && !seg.cisza &&
                         nowa.back().r1 == seg.r0 && (nowy || wstawiony) &&
                         e_.nagranie_.klip(seg.r0 - 1) == e_.nagranie_.klip(seg.r0);
    if (spotyka) {
      nowa.back().r1 = seg.r1;
      reczne.usun(seg.r0);
      if (przeniesione.usun(seg.r0) && odNowego) przeniesione.dodaj(nowa.back().r0);
    } else {
      nowa.push_back(seg);
      odNowego = nowy;
    }
    wstawiony = nowy;
  };
  auto w = wstawiane.begin();
  for (std::size_t i = 0; i <= lista.size(); ++i) {
    for (; w != wstawiane.end() && w->first == i; ++w)
      dodaj({w->second.poczatek.nr, w->second.koniec.nr}, true);
    if (i < lista.size()) dodaj(lista[i], false);
  }
  stan.segments.zmien([&](std::vector<Seg>& stara) { stara = std::move(nowa); });
  stan.handMade = std::move(reczne);
  stan.przeniesione = std::move(przeniesione);
}

bool EdycjaTekstem::Praca::cofnijSlady(
    const std::function<bool(const Slad&)>& ktore,
    const std::function<bool(const Slad&, const Pokrycie&)>& dobrze) {
  bool cofniete = false;
  for (std::ptrdiff_t i = std::ssize(stan.slady->lista); i-- > 0;) {
    const Wspolna<Slad> slad = stan.slady->lista[static_cast<std::size_t>(i)];
    StanMontazu bylby = stan;
    if (!ktore(*slad) || !cofnij(bylby, *slad) || !dobrze(*slad, Pokrycie(bylby.segments.lista())))
      continue;
    bylby.slady.zmien([&](Slady& slady) { slady.lista.erase(slady.lista.begin() + i); });
    stan = std::move(bylby);
    cofniete = true;
  }
  return cofniete;
}

// Where these words may come back from that material: between what stays around them. A removed
// neighbour keeps half of the pause, if it is there to come back too.
ZakresProbek EdycjaTekstem::Praca::miejsce(int pierwsze, int ostatnie, const Pokrycie& skad) const {
  const Nagranie& n = e_.nagranie_;
  const Pokrycie jest(stan.segments.lista());
  const Probka start{n.probka(n.zasiegSlowa(pierwsze).start)},
      koniec{n.probka(n.zasiegSlowa(ostatnie).end)};
  ZakresProbek wynik{{0}, {n.dlugosc()}};
  const auto& zakresy = jest.zakresy();
  const auto od = std::ranges::lower_bound(zakresy, start, {}, &ZakresProbek::poczatek);
  if (od != zakresy.begin()) wynik.poczatek = od[-1].koniec;
  const auto po = std::ranges::upper_bound(zakresy, koniec, {}, &ZakresProbek::koniec);
  if (po != zakresy.end()) wynik.koniec = po->poczatek;

  const auto srodekPauzyPo = [&](int i) {
    return (n.zasiegSlowa(i).end + n.zasiegSlowa(i + 1).start) / 2;
  };
  const auto usuniete = [&](int i) {
    return i >= 0 && i < n.ileSlow() && !e_.tekst_.slowoZostaje(i, jest);
  };
  if (const int i = pierwsze - 1; usuniete(i)) {
    const bool wroci = mowi(i, skad) && e_.tekst_.slowoZostaje(i, skad);
    const double od = wroci ? srodekPauzyPo(i) : n.zasiegSlowa(i).start;
    wynik.poczatek = std::max(wynik.poczatek, Probka{n.probka(od)});
  }
  if (const int i = ostatnie + 1; usuniete(i)) {
    const bool wroci = mowi(i, skad) && e_.tekst_.slowoZostaje(i, skad);
    const double to = wroci ? srodekPauzyPo(ostatnie) : n.zasiegSlowa(i).end;
    wynik.koniec = std::min(wynik.koniec, Probka{n.probka(to)});
  }
  return wynik;
}

// Enough of each word for it to count as kept, without cuts in short pauses between them.
std::vector<ZakresProbek> EdycjaTekstem::Praca::slowa(int pierwsze, int ostatnie) const {
  constexpr double najdluzszaPauza = 0.9;
  const Nagranie& n = e_.nagranie_;
  std::vector<ZakresProbek> wynik;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    const auto [start, end] = n.zasiegSlowa(i);
    const ZakresProbek slowo{
        {nasycona<std::int64_t>(start * n.sampleRate())},
        {n.probka(std::max(std::min(end, start + 0.5), start + najkrotszeSlowo))}};
    if (i > pierwsze && start - n.zasiegSlowa(i - 1).end <= najdluzszaPauza)
      wynik.back().koniec = slowo.koniec;
    else
      wynik.push_back(slowo);
  }
  return wynik;
}

// What the analysis would have kept of a range, and what must come back in any case; all of it in
// the place that there is.
std::vector<ZakresProbek> EdycjaTekstem::Praca::modelowo(ZakresProbek zakres,
                                                         SposobPrzywracania jak,
                                                         ZakresProbek miejsce,
                                                         std::vector<ZakresProbek> koniecznie) {
  std::vector<ZakresProbek> zakresy = modelowoPociete(e_.nagranie_, e_.otoczenie_, zakres, jak);
  zakresy.insert(zakresy.end(), koniecznie.begin(), koniecznie.end());

  // What is kept beside it is met, unless the cut is as long as those of the analysis.
  const std::int64_t najkrotszeCiecie = e_.nagranie_.probka(0.2);
  const Pokrycie jest(stan.segments.lista());
  const bool lewy = jest.ilePokryte({miejsce.poczatek - 1, miejsce.poczatek}) > 0;
  const bool prawy = jest.ilePokryte({miejsce.koniec, miejsce.koniec + 1}) > 0;
  for (ZakresProbek& z : zakresy) {
    if (z.poczatek < miejsce.poczatek + (lewy ? najkrotszeCiecie : 0))
      z.poczatek = miejsce.poczatek;
    if (z.koniec > miejsce.koniec - (prawy ? najkrotszeCiecie : 0)) z.koniec = miejsce.koniec;
  }
  std::erase_if(zakresy, [](const ZakresProbek& z) { return z.pusty(); });
  zakresy = przywracane(std::move(zakresy));
  for (std::size_t i = 1; i < zakresy.size(); ++i) {
    const ParaProbek styk{zakresy[i - 1].koniec.nr, zakresy[i].poczatek.nr};
    try {
      if (const auto pewnosc = rdzen::pewnoscNowegoStyku(e_.nagranie_.id(), styk))
        ciecia.push_back({styk.pierwsza, styk.druga, *pewnosc});
    } catch (const std::exception& blad) {
      e_.otoczenie_.awaria("pewność styku", blad);
    }
  }
  return zakresy;
}

// What the analysis had kept there. Where it had removed words too, all that is spoken there, as an
// uncut recording sounds.
std::vector<ZakresProbek> EdycjaTekstem::Praca::zeSlowami(int pierwsze, int ostatnie) {
  const Nagranie& n = e_.nagranie_;
  const Pokrycie analiza(e_.ciecia_.fragmenty());
  std::vector<ZakresProbek> wynik = analiza.pokryte(miejsce(pierwsze, ostatnie, analiza));
  bool wszystkie = true;
  for (int i = pierwsze; i <= ostatnie && wszystkie; ++i)
    wszystkie = e_.tekst_.slowoZostaje(i, analiza);
  if (wszystkie) return wynik;

  const auto [przed, po] = miedzySasiadami(n, pierwsze, ostatnie);
  const auto probka = [&](double czas) { return Probka{n.probka(czas)}; };
  const ZakresProbek zakres{probka(std::max(przed, n.zasiegSlowa(pierwsze).start - 0.12)),
                            probka(std::min(po, n.zasiegSlowa(ostatnie).end + 0.12))};
  const Pokrycie wszystko(std::array{Seg{0, n.dlugosc()}});
  const auto mowa =
      modelowo(zakres, pierwsze == ostatnie ? SposobPrzywracania::slowo : SposobPrzywracania::fraza,
               miejsce(pierwsze, ostatnie, wszystko), slowa(pierwsze, ostatnie));
  wynik.insert(wynik.end(), mowa.begin(), mowa.end());
  return wynik;
}

std::vector<ZakresProbek> EdycjaTekstem::Praca::zLuki(ZakresProbek luka) {
  const Nagranie& n = e_.nagranie_;
  // Somebody has cut there more than the analysis did: that comes first.
  const std::int64_t malo = std::max<std::int64_t>(n.klatka(), n.sampleRate() / 20);
  const Pokrycie analiza(e_.ciecia_.fragmenty());
  if (analiza.ilePokryte(luka) > malo) return analiza.pokryte(luka);

  const Pokrycie jest(stan.segments.lista());
  std::vector<ZakresProbek> wynik;
  int od = n.slowoKonczaceSiePo(n.czas(luka.poczatek.nr)), to = od - 1;
  while (to + 1 < n.ileSlow() && n.probka(n.zasiegSlowa(to + 1).start) < luka.koniec.nr) ++to;
  while (od <= to && e_.tekst_.slowoZostaje(od, jest)) ++od;
  while (od <= to && e_.tekst_.slowoZostaje(to, jest)) --to;
  wynik = modelowo(luka, SposobPrzywracania::fraza, luka, slowa(od, to));
  // Without speech in it only the margins of its neighbours came back: it was a pause.
  std::int64_t ile = 0;
  for (const ZakresProbek& z : wynik) ile += z.dlugosc();
  const double marginesy = 0.06 + 0.12 + n.czas(n.klatka());
  if (od > to && n.czas(ile) <= marginesy + 0.001) wynik = {luka};
  return wynik;
}

bool EdycjaTekstem::zatwierdz(Praca praca, std::optional<Slad> slad) {
  if (praca.stan.segments == montaz_.segments()) return false;
  if (slad) {
    Slad nowy = roznica(montaz_.stan(), praca.stan);
    nowy.pierwsze = slad->pierwsze;
    nowy.ostatnie = slad->ostatnie;
    nowy.czas = slad->czas;
    praca.stan.slady.zmien([&](Slady& slady) {
      if (slady.lista.size() >= Historia::najwiecej) slady.lista.erase(slady.lista.begin());
      slady.lista.push_back(std::move(nowy));
    });
  }
  ciecia_.dodaj(praca.ciecia);
  tekst_.odznacz();
  historia_.zmien(std::move(praca.stan));
  return true;
}

// Where words are cut: at a clean place, with at most half of the pause before them, and never into
// the next word.
ZakresProbek EdycjaTekstem::ciete(int pierwsze, int ostatnie) const {
  const Nagranie& n = nagranie_;
  const double start = n.zasiegSlowa(pierwsze).start;
  const double ostatnieOd = n.zasiegSlowa(ostatnie).start;
  const double koniec = std::max(n.zasiegSlowa(ostatnie).end, ostatnieOd + najkrotszeSlowo);
  const auto [przed, po] = miedzySasiadami(n, pierwsze, ostatnie);
  const double od = std::min(
      std::max(granice_.snapped(start, {.okno = 0.12}), przed + (start - przed) / 2), start);
  // What is left of the last one is too little for it to count as kept.
  const double malo = (koniec - ostatnieOd) / 5;
  const double najwczesniej = std::min(std::max(koniec - std::min(0.02, malo), po - 0.06), koniec);
  const double najpozniej = std::max(po - 0.06, najwczesniej);
  const double to =
      std::max(std::min(granice_.snapped(koniec, {.okno = 0.12}), najpozniej), najwczesniej);

  // Of the frames around there those that leave least of the words and take least from their
  // neighbours. Before that counts that the words go, and then that the neighbours stay: a word may
  // be shorter than a frame, or have no length.
  const std::int64_t krok = std::max<std::int64_t>(n.klatka(), 1);
  const ZakresProbek slowa{{n.probka(start)}, {n.probka(koniec)}};
  ZakresProbek wynik;
  std::optional<std::array<std::int64_t, 4>> najmniej;
  for (const int przesunPoczatek : {0, -1, 1})
    for (const int przesunKoniec : {0, -1, 1}) {
      const ZakresProbek z{{n.doKlatki(n.probka(od) + przesunPoczatek * krok)},
                           {n.doKlatki(n.probka(to) + przesunKoniec * krok)}};
      if (z.pusty()) continue;
      const Pokrycie zostaje(std::array{Seg{0, z.poczatek.nr}, Seg{z.koniec.nr, n.dlugosc()}});
      const auto jest = [&](int slowo) { return tekst_.slowoZostaje(slowo, zostaje); };
      const std::int64_t szkoda = zostaje.ilePokryte(slowa) +
                                  std::max<std::int64_t>(n.probka(przed) - z.poczatek.nr, 0) +
                                  std::max<std::int64_t>(z.koniec.nr - n.probka(po), 0);
      const std::array<std::int64_t, 4> ile{
          jest(pierwsze) + jest(ostatnie),
          (pierwsze > 0 && !jest(pierwsze - 1)) +
              (ostatnie + 1 < n.ileSlow() && !jest(ostatnie + 1)),
          n.siatka() ? szkoda : 0,
          std::abs(z.poczatek.nr - n.probka(od)) + std::abs(z.koniec.nr - n.probka(to))};
      if (najmniej && *najmniej <= ile) continue;
      najmniej = ile;
      wynik = z;
    }
  return wynik;
}

bool EdycjaTekstem::odwrocSlowa(int pierwsze, int ostatnie) {
  pierwsze = std::max(pierwsze, 0);
  ostatnie = std::min(ostatnie, nagranie_.ileSlow() - 1);
  if (ostatnie < pierwsze) return false;

  Praca praca(*this);
  // The same words are as they were before; and so are removed ones that were cut in parts. Of cuts
  // that were made in parts something would stay between them.
  std::vector<bool> gotowe(static_cast<std::size_t>(ostatnie + 1));
  const auto ich = [&](const Slad& s) { return std::views::iota(s.pierwsze, s.ostatnie + 1); };
  const auto gotowy = [&](int i) { return gotowe[static_cast<std::size_t>(i)]; };
  praca.cofnijSlady(
      [&](const Slad& s) {
        if (s.pierwsze == pierwsze && s.ostatnie == ostatnie) return true;
        return s.pierwsze <= s.ostatnie && pierwsze <= s.pierwsze && s.ostatnie <= ostatnie &&
               std::ranges::none_of(
                   ich(s), [&](int i) { return gotowy(i) || tekst_.slowoZostaje(i); });
      },
      [&](const Slad& s, const Pokrycie& byloby) {
        for (const int i : ich(s))
          if (tekst_.slowoZostaje(i, byloby) == tekst_.slowoZostaje(i)) return false;
        for (const int i : ich(s)) gotowe[static_cast<std::size_t>(i)] = true;
        return true;
      });

  // Of the others, those that are all kept or all removed change together.
  std::vector<ZakresProbek> doCiecia, doPowrotu;
  int grup = 0;
  for (int od = pierwsze, to; od <= ostatnie; od = to + 1) {
    const bool zostaje = tekst_.slowoZostaje(od);
    to = od;
    if (gotowy(od)) continue;
    while (to < ostatnie && !gotowy(to + 1) && tekst_.slowoZostaje(to + 1) == zostaje) ++to;
    ++grup;
    if (zostaje) {
      doCiecia.push_back(ciete(od, to));
    } else {
      const auto wracaja = praca.zeSlowami(od, to);
      doPowrotu.insert(doPowrotu.end(), wracaja.begin(), wracaja.end());
    }
  }
  // Speech comes back with what is spoken around it: what is to be cut there goes afterwards.
  praca.przywroc(std::move(doPowrotu));
  praca.wytnij(std::move(doCiecia));
  otoczenie_.log("odwrocSlowa {}..{}: {} grup", pierwsze, ostatnie, grup);
  return zatwierdz(std::move(praca), Slad{.pierwsze = pierwsze, .ostatnie = ostatnie});
}

bool EdycjaTekstem::przywrocCiecie(CiecieWTekscie znacznik) {
  // After another edit there may be another gap, and its index may be that of another piece.
  if (std::ranges::count(tekst_.cieciaWTekscie(), znacznik) == 0) return false;
  Praca praca(*this);
  if (znacznik.rodzaj == RodzajZnacznika::ciecie) {
    const ZakresProbek luka{{znacznik.od}, {znacznik.do_}}, calosc{{0}, {nagranie_.dlugosc()}};
    const bool cofniete = praca.cofnijSlady(
        [](const Slad&) { return true; },
        [&](const Slad&, const Pokrycie& byloby) {  // it fills nothing but this gap
          const Pokrycie jest(praca.stan.segments.lista());
          const auto przybyloby = [&](ZakresProbek gdzie) {
            return byloby.ilePokryte(gdzie) - jest.ilePokryte(gdzie);
          };
          return przybyloby(luka) > 0 && przybyloby(luka) == przybyloby(calosc);
        });
    if (!cofniete) praca.przywroc(praca.zLuki(luka));
  } else {
    praca.stan.segments.zmien(
        [&](std::vector<Seg>& lista) { lista.erase(lista.begin() + *znacznik.indeksSegmentu); });
    if (std::ranges::all_of(praca.stan.segments, &Seg::cisza)) return false;
  }
  return zatwierdz(std::move(praca), {});
}

bool EdycjaTekstem::zmienCzas(Zmiana zmiana, double od, double to) {
  if (!(od < to)) return false;
  const ZakresProbek zakres{{std::max<std::int64_t>(nagranie_.probka(od), 0)},
                            {std::min(nagranie_.probka(to), nagranie_.dlugosc())}};
  if (zakres.pusty()) return false;
  Praca praca(*this);
  if (zmiana == Zmiana::wytnij) {
    praca.wytnij({zakres});
    return zatwierdz(std::move(praca), Slad{.czas = zakres});
  }
  praca.cofnijSlady([&](const Slad& s) { return s.czas == zakres; },
                    [](const Slad&, const Pokrycie&) { return true; });
  praca.przywroc({zakres});
  return zatwierdz(std::move(praca), {});
}

}  // namespace muravel::interfejs
