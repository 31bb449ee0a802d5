#include "interface/model/edycja_tekstem.h"

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {

// The edit while words go and come. Nothing of it shows before it is complete.
class EdycjaTekstem::Praca {
 public:
  explicit Praca(const EdycjaTekstem& edycja)
      : e_(edycja),
        lista(edycja.montaz_.segments().lista()),
        reczne(*edycja.montaz_.stan().handMade) {}

  void wytnij(ZakresProbek zakres);
  void przywroc(ZakresProbek zakres);
  void przywrocModelowo(ZakresProbek zakres, SposobPrzywracania jak,
                        std::vector<ZakresProbek> koniecznie = {});

 private:
  const EdycjaTekstem& e_;

 public:
  std::vector<Seg> lista;
  ZbiorProbek reczne;
  std::vector<CieciaModelu::Ciecie> ciecia;  // new ones between restored ranges
};

void EdycjaTekstem::Praca::wytnij(ZakresProbek zakres) {
  if (zakres.pusty()) return;
  const std::int64_t od = zakres.poczatek.nr, to = zakres.koniec.nr;
  const auto trafiony = [&](const Seg& s) { return !s.cisza && s.r1 > od && s.r0 < to; };
  if (std::ranges::none_of(lista, trafiony)) return;

  std::vector<Seg> nowa;
  nowa.reserve(lista.size() + 1);
  // A remnant that nobody would miss goes with the cut.
  const auto zachowaj = [&](Seg reszta) {
    const ZakresProbek r{{reszta.r0}, {reszta.r1}};
    if (!r.pusty() && (r.dlugosc() > e_.nagranie_.sampleRate() || e_.nagranie_.czySaSlowa(r)))
      nowa.push_back(reszta);
  };
  for (const Seg& seg : lista) {
    if (trafiony(seg)) {
      zachowaj({seg.r0, od});
      zachowaj({to, seg.r1});
    } else {
      nowa.push_back(seg);
    }
  }
  if (std::ranges::all_of(nowa, &Seg::cisza)) return;
  lista = std::move(nowa);
  e_.granice_.przepiszAutorstwo(reczne, od, od);
  e_.granice_.przepiszAutorstwo(reczne, to, to);
}

void EdycjaTekstem::Praca::przywroc(ZakresProbek zakres) {
  if (zakres.pusty()) return;
  std::vector<ZakresProbek> zostalo;  // of the range
  for (const Seg& s : lista)
    if (!s.cisza && s.r1 > zakres.poczatek.nr && s.r0 < zakres.koniec.nr)
      zostalo.push_back({{s.r0}, {s.r1}});
  zostalo = scalone(std::move(zostalo));

  const auto wstaw = [&](std::int64_t od, std::int64_t to) {
    if (od >= to) return;
    // After the material that precedes it in the source.
    auto poprzedni = lista.end();
    for (auto s = lista.begin(); s != lista.end(); ++s)
      if (!s->cisza && s->r1 <= od && (poprzedni == lista.end() || s->r1 > poprzedni->r1))
        poprzedni = s;
    auto nowy = lista.insert(poprzedni == lista.end() ? lista.begin() : poprzedni + 1, {od, to});
    reczne.usun(od);
    reczne.usun(to);
    // Neighbours that it meets in the source become one piece with it.
    if (const auto dalszy = nowy + 1; dalszy != lista.end() && !dalszy->cisza && dalszy->r0 == to) {
      nowy->r1 = dalszy->r1;
      lista.erase(dalszy);
    }
    if (nowy == lista.begin()) return;
    if (const auto przed = nowy - 1; !przed->cisza && przed->r1 == od) {
      przed->r1 = nowy->r1;
      lista.erase(nowy);
    }
  };
  std::int64_t od = zakres.poczatek.nr;
  for (const ZakresProbek& z : zostalo) {
    wstaw(od, z.poczatek.nr);
    od = z.koniec.nr;
  }
  wstaw(od, zakres.koniec.nr);
}

void EdycjaTekstem::Praca::przywrocModelowo(ZakresProbek zakres, SposobPrzywracania jak,
                                            std::vector<ZakresProbek> koniecznie) {
  std::vector<ZakresProbek> zakresy = modelowoPociete(e_.nagranie_, e_.otoczenie_, zakres, jak);
  zakresy.insert(zakresy.end(), koniecznie.begin(), koniecznie.end());
  zakresy = scalone(std::move(zakresy));
  for (const ZakresProbek& z : zakresy) przywroc(z);

  for (std::size_t i = 1; i < zakresy.size(); ++i) {
    const ParaProbek styk{zakresy[i - 1].koniec.nr, zakresy[i].poczatek.nr};
    try {
      if (const auto pewnosc = rdzen::pewnoscNowegoStyku(e_.nagranie_.id(), styk))
        ciecia.push_back({styk.pierwsza, styk.druga, *pewnosc});
    } catch (const std::exception& blad) {
      e_.otoczenie_.log("pewność styku: {}", blad.what());
    }
  }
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

bool EdycjaTekstem::odwrocSlowa(int pierwsze, int ostatnie) {
  pierwsze = std::max(pierwsze, 0);
  ostatnie = std::min(ostatnie, nagranie_.ileSlow() - 1);
  if (ostatnie < pierwsze) return false;

  // Words that are all kept or all removed change together. Their ranges are those of the edit as
  // it is before any of them changes.
  struct Grupa {
    bool zostaje;
    int pierwsze, ostatnie;
    ZakresProbek zakres;
  };
  std::vector<Grupa> grupy;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    const bool zostaje = tekst_.slowoZostaje(i);
    if (grupy.empty() || grupy.back().zostaje != zostaje) grupy.push_back({zostaje, i, i});
    grupy.back().ostatnie = i;
  }
  const auto probka = [&](double czas) { return Probka{nagranie_.probka(czas)}; };
  for (Grupa& g : grupy) {
    const double start = nagranie_.zasiegSlowa(g.pierwsze).start;
    const double koniec = nagranie_.zasiegSlowa(g.ostatnie).end;
    const double przed = g.pierwsze > 0 ? nagranie_.zasiegSlowa(g.pierwsze - 1).end : 0;
    const double po = g.ostatnie + 1 < nagranie_.ileSlow()
                          ? nagranie_.zasiegSlowa(g.ostatnie + 1).start
                          : nagranie_.analiza().duration;
    if (!g.zostaje) {
      g.zakres = {probka(std::max(przed, start - 0.12)), probka(std::min(po, koniec + 0.12))};
      continue;
    }
    // At a clean place: at most half of the pause before the words, and never into the next word.
    const double od = std::min(
        std::max(granice_.snapped(start, {.okno = 0.12}), przed + (start - przed) / 2), start);
    // What is left of the last one is too little for it to count as kept.
    const double ostatnie = koniec - nagranie_.zasiegSlowa(g.ostatnie).start;
    const double reszta = std::min(0.02, ostatnie / 5);
    const double najwczesniej = std::min(std::max(koniec - reszta, po - 0.06), koniec);
    const double najpozniej = std::max(po - 0.06, najwczesniej);
    const double to =
        std::max(std::min(granice_.snapped(koniec, {.okno = 0.12}), najpozniej), najwczesniej);
    g.zakres = {probka(od), probka(to)};
  }

  Praca praca(*this);
  for (const Grupa& g : grupy) {
    if (g.zostaje) {
      praca.wytnij(g.zakres);
      continue;
    }
    std::vector<ZakresProbek> slowa;  // enough of each for it to count as kept
    for (int i = g.pierwsze; i <= g.ostatnie; ++i) {
      const auto [start, end] = nagranie_.zasiegSlowa(i);
      slowa.push_back({probka(start), probka(std::min(end, start + 0.5))});
    }
    praca.przywrocModelowo(
        g.zakres, g.pierwsze == g.ostatnie ? SposobPrzywracania::slowo : SposobPrzywracania::fraza,
        std::move(slowa));
  }
  otoczenie_.log("odwrocSlowa {}..{}: {} grup", pierwsze, ostatnie, grupy.size());
  return zatwierdz(std::move(praca));
}

bool EdycjaTekstem::przywrocCiecie(CiecieWTekscie znacznik) {
  Praca praca(*this);
  if (znacznik.rodzaj == RodzajZnacznika::ciecie) {
    const ZakresProbek zakres{{znacznik.od}, {znacznik.do_}};
    if (zakres.pusty()) return false;
    praca.przywrocModelowo(zakres, SposobPrzywracania::fraza);
    // Without speech in it only the margins of its neighbours came back: it was a pause.
    constexpr double marginesy = 0.06 + 0.12;
    if (nagranie_.czas(Pokrycie(praca.lista).ilePokryte(zakres)) <= marginesy + 0.001)
      praca.przywroc(zakres);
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
    praca.wytnij(zakres);
  else
    praca.przywroc(zakres);
  return zatwierdz(std::move(praca));
}

}  // namespace muravel::interfejs
