#include "interface/model/edycja_tekstem.h"

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {
namespace {

// From the end of the word before these words to the start of the one after them.
Zasieg miedzySasiadami(const Nagranie& nagranie, int pierwsze, int ostatnie) {
  return {pierwsze > 0 ? nagranie.zasiegSlowa(pierwsze - 1).end : 0,
          ostatnie + 1 < nagranie.ileSlow() ? nagranie.zasiegSlowa(ostatnie + 1).start
                                            : nagranie.analiza().duration};
}

}  // namespace

// The edit while words go and come. Nothing of it shows before it is complete. On a film all ranges
// are moved to its frames.
class EdycjaTekstem::Praca {
 public:
  explicit Praca(const EdycjaTekstem& edycja)
      : e_(edycja),
        lista(edycja.montaz_.segments().lista()),
        reczne(*edycja.montaz_.stan().handMade) {}

  void wytnij(std::vector<ZakresProbek> zakresy);
  void przywroc(std::vector<ZakresProbek> zakresy);
  // What the analysis would have kept of this range, and what must come back in any case.
  std::vector<ZakresProbek> modelowo(ZakresProbek zakres, SposobPrzywracania jak,
                                     std::vector<ZakresProbek> koniecznie = {});

 private:
  ZakresProbek naKlatkach(ZakresProbek zakres) const;
  std::vector<ZakresProbek> przywracane(std::vector<ZakresProbek> zakresy) const;

  const EdycjaTekstem& e_;

 public:
  std::vector<Seg> lista;
  ZbiorProbek reczne;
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

void EdycjaTekstem::Praca::wytnij(std::vector<ZakresProbek> zakresy) {
  for (ZakresProbek& z : zakresy) z = naKlatkach(z);
  zakresy = scalone(std::move(zakresy));

  std::vector<Seg> nowa;
  nowa.reserve(lista.size() + zakresy.size());
  // A remnant that nobody would miss goes with the cut.
  const auto zachowaj = [&](std::int64_t od, std::int64_t to) {
    const ZakresProbek r{{od}, {to}};
    if (!r.pusty() && (r.dlugosc() > e_.nagranie_.sampleRate() || e_.nagranie_.czySaSlowa(r)))
      nowa.push_back({od, to});
  };
  std::vector<bool> trafione(zakresy.size());
  for (const Seg& seg : lista) {
    auto z = std::ranges::upper_bound(zakresy, Probka{seg.r0}, {}, &ZakresProbek::koniec);
    if (seg.cisza || z == zakresy.end() || z->poczatek.nr >= seg.r1) {
      nowa.push_back(seg);
      continue;
    }
    std::int64_t od = seg.r0;
    for (; z != zakresy.end() && z->poczatek.nr < seg.r1; ++z) {
      zachowaj(od, z->poczatek.nr);
      od = z->koniec.nr;
      trafione[static_cast<std::size_t>(z - zakresy.begin())] = true;
    }
    zachowaj(od, seg.r1);
  }
  if (std::ranges::all_of(nowa, &Seg::cisza)) return;
  lista = std::move(nowa);
  for (std::size_t i = 0; i < zakresy.size(); ++i) {
    if (!trafione[i]) continue;
    for (const Probka krawedz : {zakresy[i].poczatek, zakresy[i].koniec})
      e_.granice_.przepiszAutorstwo(reczne, krawedz.nr, krawedz.nr);
  }
}

void EdycjaTekstem::Praca::przywroc(std::vector<ZakresProbek> zakresy) {
  if (zakresy.empty()) return;
  // Where material ends in the source, and behind which piece that is.
  std::vector<std::pair<std::int64_t, std::size_t>> konce;
  for (std::size_t i = 0; i < lista.size(); ++i)
    if (!lista[i].cisza) konce.emplace_back(lista[i].r1, i + 1);
  std::ranges::sort(konce);
  konce.erase(std::ranges::unique(konce, {}, &std::pair<std::int64_t, std::size_t>::first).begin(),
              konce.end());

  // What is missing goes after the material that precedes it in the source.
  std::vector<std::pair<std::size_t, ZakresProbek>> wstawiane;
  const auto wstaw = [&](ZakresProbek brak) {
    if (brak.pusty()) return;
    const auto dalsze = std::ranges::upper_bound(konce, brak.poczatek.nr, {},
                                                 &std::pair<std::int64_t, std::size_t>::first);
    wstawiane.emplace_back(dalsze == konce.begin() ? 0 : dalsze[-1].second, brak);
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

  // Neighbours that it meets in the source become one piece with it.
  std::vector<Seg> nowa;
  nowa.reserve(lista.size() + wstawiane.size());
  bool wstawiony = false;  // the last one
  const auto dodaj = [&](const Seg& seg, bool nowy) {
    const bool spotyka = !nowa.empty() && !nowa.back().cisza && !seg.cisza &&
                         nowa.back().r1 == seg.r0 && (nowy || wstawiony);
    if (spotyka)
      nowa.back().r1 = seg.r1;
    else
      nowa.push_back(seg);
    wstawiony = nowy;
  };
  auto w = wstawiane.begin();
  for (std::size_t i = 0; i <= lista.size(); ++i) {
    for (; w != wstawiane.end() && w->first == i; ++w) {
      const auto [od, to] = w->second;
      dodaj({od.nr, to.nr}, true);
      reczne.usun(od.nr);
      reczne.usun(to.nr);
    }
    if (i < lista.size()) dodaj(lista[i], false);
  }
  lista = std::move(nowa);
}

std::vector<ZakresProbek> EdycjaTekstem::Praca::modelowo(ZakresProbek zakres,
                                                         SposobPrzywracania jak,
                                                         std::vector<ZakresProbek> koniecznie) {
  std::vector<ZakresProbek> zakresy = modelowoPociete(e_.nagranie_, e_.otoczenie_, zakres, jak);
  zakresy.insert(zakresy.end(), koniecznie.begin(), koniecznie.end());
  zakresy = przywracane(std::move(zakresy));
  for (std::size_t i = 1; i < zakresy.size(); ++i) {
    const ParaProbek styk{zakresy[i - 1].koniec.nr, zakresy[i].poczatek.nr};
    try {
      if (const auto pewnosc = rdzen::pewnoscNowegoStyku(e_.nagranie_.id(), styk))
        ciecia.push_back({styk.pierwsza, styk.druga, *pewnosc});
    } catch (const std::exception& blad) {
      e_.otoczenie_.log("pewność styku: {}", blad.what());
    }
  }
  return zakresy;
}

bool EdycjaTekstem::zatwierdz(Praca praca) {
  if (praca.lista == montaz_.segments().lista()) return false;
  StanMontazu nowy = montaz_.stan();
  nowy.segments.zmien([&](std::vector<Seg>& lista) { lista = std::move(praca.lista); });
  if (praca.reczne != *nowy.handMade) nowy.handMade = std::move(praca.reczne);
  ciecia_.dodaj(praca.ciecia);
  tekst_.odznacz();
  historia_.zmien(std::move(nowy));
  return true;
}

// Where words are cut: at a clean place, with at most half of the pause before them, and never into
// the next word.
ZakresProbek EdycjaTekstem::ciete(int pierwsze, int ostatnie) const {
  const double start = nagranie_.zasiegSlowa(pierwsze).start;
  const auto [ostatnieOd, koniec] = nagranie_.zasiegSlowa(ostatnie);
  const auto [przed, po] = miedzySasiadami(nagranie_, pierwsze, ostatnie);
  const double od = std::min(
      std::max(granice_.snapped(start, {.okno = 0.12}), przed + (start - przed) / 2), start);
  // What is left of the last one is too little for it to count as kept.
  const double malo = (koniec - ostatnieOd) / 5;
  const double najwczesniej = std::min(std::max(koniec - std::min(0.02, malo), po - 0.06), koniec);
  const double najpozniej = std::max(po - 0.06, najwczesniej);
  const double to =
      std::max(std::min(granice_.snapped(koniec, {.okno = 0.12}), najpozniej), najwczesniej);

  // On frames too it begins with the words at the latest, and leaves as little of the last one.
  std::int64_t p = nagranie_.doKlatki(nagranie_.probka(od));
  if (p > nagranie_.probka(start)) p = nagranie_.doKlatki(p - nagranie_.klatka());
  std::int64_t k = nagranie_.doKlatki(nagranie_.probka(to));
  if (k < nagranie_.probka(koniec - malo)) k = nagranie_.doKlatki(k + nagranie_.klatka());
  return {{p}, {k}};
}

bool EdycjaTekstem::odwrocSlowa(int pierwsze, int ostatnie) {
  pierwsze = std::max(pierwsze, 0);
  ostatnie = std::min(ostatnie, nagranie_.ileSlow() - 1);
  if (ostatnie < pierwsze) return false;

  const auto probka = [&](double czas) { return Probka{nagranie_.probka(czas)}; };
  Praca praca(*this);
  std::vector<ZakresProbek> doCiecia, doPowrotu;
  int grup = 0;
  // Words that are all kept or all removed change together.
  for (int od = pierwsze, to; od <= ostatnie; od = to + 1, ++grup) {
    const bool zostaje = tekst_.slowoZostaje(od);
    for (to = od; to < ostatnie && tekst_.slowoZostaje(to + 1) == zostaje;) ++to;
    if (zostaje) {
      doCiecia.push_back(ciete(od, to));
      continue;
    }
    std::vector<ZakresProbek> slowa;  // enough of each for it to count as kept
    slowa.reserve(static_cast<std::size_t>(to - od + 1));
    for (int i = od; i <= to; ++i) {
      const auto [start, end] = nagranie_.zasiegSlowa(i);
      slowa.push_back({probka(start), probka(std::min(end, start + 0.5))});
    }
    const auto [przed, po] = miedzySasiadami(nagranie_, od, to);
    const ZakresProbek zakres{probka(std::max(przed, nagranie_.zasiegSlowa(od).start - 0.12)),
                              probka(std::min(po, nagranie_.zasiegSlowa(to).end + 0.12))};
    const auto wracaja = praca.modelowo(
        zakres, od == to ? SposobPrzywracania::slowo : SposobPrzywracania::fraza, std::move(slowa));
    doPowrotu.insert(doPowrotu.end(), wracaja.begin(), wracaja.end());
  }
  // Speech comes back with what is spoken around it: what is to be cut there goes afterwards.
  praca.przywroc(std::move(doPowrotu));
  praca.wytnij(std::move(doCiecia));
  otoczenie_.log("odwrocSlowa {}..{}: {} grup", pierwsze, ostatnie, grup);
  return zatwierdz(std::move(praca));
}

bool EdycjaTekstem::przywrocCiecie(CiecieWTekscie znacznik) {
  Praca praca(*this);
  if (znacznik.rodzaj == RodzajZnacznika::ciecie) {
    const ZakresProbek zakres{{znacznik.od}, {znacznik.do_}};
    if (zakres.pusty()) return false;
    praca.przywroc(praca.modelowo(zakres, SposobPrzywracania::fraza));
    // Without speech in it only the margins of its neighbours came back: it was a pause.
    const double marginesy = 0.06 + 0.12 + nagranie_.czas(nagranie_.klatka());
    if (nagranie_.czas(Pokrycie(praca.lista).ilePokryte(zakres)) <= marginesy + 0.001)
      praca.przywroc({zakres});
  } else {
    // After another edit its index may be that of another piece.
    if (std::ranges::count(tekst_.cieciaWTekscie(), znacznik) == 0) return false;
    praca.lista.erase(praca.lista.begin() + *znacznik.indeksSegmentu);
    if (std::ranges::all_of(praca.lista, &Seg::cisza)) return false;
  }
  return zatwierdz(std::move(praca));
}

bool EdycjaTekstem::zmienCzas(Zmiana zmiana, double od, double to) {
  if (!(od < to)) return false;
  const ZakresProbek zakres{{std::max<std::int64_t>(nagranie_.probka(od), 0)},
                            {std::min(nagranie_.probka(to), nagranie_.dlugosc())}};
  Praca praca(*this);
  if (zmiana == Zmiana::wytnij)
    praca.wytnij({zakres});
  else
    praca.przywroc({zakres});
  return zatwierdz(std::move(praca));
}

}  // namespace muravel::interfejs
