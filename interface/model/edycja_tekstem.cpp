#include "interface/model/edycja_tekstem.h"

#include <ranges>

#include "interface/bridge/wywolania.h"
#include "interface/model/przywracanie.h"

namespace muravel::interfejs {
namespace {

// Words in a row of which the same is true.
template <class F>
auto grupy(int pierwsze, int ostatnie, F jakie) {
  std::vector<std::pair<Transkrypcja::Slowa, std::invoke_result_t<F, int>>> wynik;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    const auto takie = jakie(i);
    if (wynik.empty() || wynik.back().second != takie) wynik.push_back({{i, i}, takie});
    wynik.back().first.ostatnie = i;
  }
  return wynik;
}

// Of the frames around a range those of which `ile` is least.
template <class F>
ZakresProbek najlepszeKlatki(const Nagranie& nagranie, ZakresProbek zakres, F ile) {
  const std::int64_t krok = std::max<std::int64_t>(nagranie.klatka(), 1);
  ZakresProbek wynik;
  std::optional<std::invoke_result_t<F, ZakresProbek>> najmniej;
  for (const int przesunPoczatek : {0, -1, 1})
    for (const int przesunKoniec : {0, -1, 1}) {
      const ZakresProbek z{{nagranie.doKlatki(zakres.poczatek.nr + przesunPoczatek * krok)},
                           {nagranie.doKlatki(zakres.koniec.nr + przesunKoniec * krok)}};
      if (z.pusty()) continue;
      const auto teraz = ile(z);
      if (najmniej && *najmniej <= teraz) continue;
      najmniej = teraz;
      wynik = z;
    }
  return wynik;
}

}  // namespace

bool EdycjaTekstem::odwrocSlowa(int pierwsze, int ostatnie) {
  pierwsze = std::max(pierwsze, 0);
  ostatnie = std::min(ostatnie, nagranie_.ileSlow() - 1);
  if (ostatnie < pierwsze) return false;

  Praca praca{montaz_.stan()};
  const auto zostaja = [&](int i) { return tekst_.slowoZostaje(i); };
  const auto teSame = [&](const Slad& s) {
    return s.pierwsze == pierwsze && s.ostatnie == ostatnie;
  };
  if (!cofnijSlady(praca.stan, teSame, Okolica::ta_sama)) {
    std::vector<ZakresProbek> doCiecia;
    for (const auto& [slowa, zostaje] : grupy(pierwsze, ostatnie, zostaja))
      if (zostaje) doCiecia.push_back(ciete(slowa.pierwsze, slowa.ostatnie));
    przywrocSlowa(praca, pierwsze, ostatnie);
    nozyczki_.wytnij(praca.stan, std::move(doCiecia));
    if (nagranie_.siatka()) przywrocKrotkie(praca.stan, pierwsze, ostatnie);
  }
  otoczenie_.log("odwrocSlowa {}..{}", pierwsze, ostatnie);
  return zatwierdz(std::move(praca), Slad{.pierwsze = pierwsze, .ostatnie = ostatnie});
}

bool EdycjaTekstem::przywrocCiecie(const CiecieWTekscie& znacznik) {
  auto praca = bezZnacznika(znacznik);
  return praca && zatwierdz(*std::move(praca), {});
}

double EdycjaTekstem::ileWroci(const CiecieWTekscie& ciecie) const {
  const auto praca = bezZnacznika(ciecie);
  return praca ? praca->stan.segments.editedDuration() - montaz_.segments().editedDuration() : 0;
}

std::optional<EdycjaTekstem::Praca> EdycjaTekstem::bezZnacznika(const CiecieWTekscie& z) const {
  // After another edit there may be another gap, and its index may be that of another piece.
  if (std::ranges::count(tekst_.cieciaWTekscie(), z) == 0) return std::nullopt;
  Praca praca{montaz_.stan()};
  if (z.rodzaj != RodzajZnacznika::ciecie) {
    praca.stan.segments.zmien(
        [&](std::vector<Seg>& lista) { lista.erase(lista.begin() + *z.indeksSegmentu); });
    if (std::ranges::all_of(praca.stan.segments, &Seg::cisza)) return std::nullopt;
    return praca;
  }
  const int pierwsze = nagranie_.slowoKonczaceSiePo(nagranie_.czas(z.od));
  const int ostatnie = nagranie_.slowoPrzed(nagranie_.czas(z.do_));
  przywrocSlowa(praca, pierwsze, ostatnie);
  if (praca.stan.segments == montaz_.segments())  // it was a pause
    nozyczki_.przywroc(praca.stan, {{{z.od}, {z.do_}}});
  return praca;
}

bool EdycjaTekstem::zmienCzas(Zmiana zmiana, double od, double to) {
  if (!(od < to)) return false;
  const ZakresProbek zakres{{std::max<std::int64_t>(nagranie_.probka(od), 0)},
                            {std::min(nagranie_.probka(to), nagranie_.dlugosc())}};
  if (zakres.pusty()) return false;
  Praca praca{montaz_.stan()};
  if (zmiana == Zmiana::wytnij) {
    nozyczki_.wytnij(praca.stan, {zakres});
    return zatwierdz(std::move(praca), Slad{.czas = zakres});
  }
  cofnijSlady(
      praca.stan, [&](const Slad& s) { return s.czas == zakres; }, Okolica::dowolna);
  nozyczki_.przywroc(praca.stan, {zakres});
  return zatwierdz(std::move(praca), {});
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
  const double koniec = std::max(n.zasiegSlowa(ostatnie).end, ostatnieOd + n.najkrotszeSlowo);
  const auto [przed, po] = n.miedzySasiadami(pierwsze, ostatnie);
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
  const ZakresProbek slowa{{n.probka(start)}, {n.probka(koniec)}};
  const ZakresProbek czyste{{n.probka(od)}, {n.probka(to)}};
  return najlepszeKlatki(n, czyste, [&](ZakresProbek z) {
    const Pokrycie zostaje(std::array{Seg{0, z.poczatek.nr}, Seg{z.koniec.nr, n.dlugosc()}});
    const auto jest = [&](int slowo) { return tekst_.slowoZostaje(slowo, zostaje); };
    const std::int64_t szkoda = zostaje.ile(slowa) +
                                std::max<std::int64_t>(n.probka(przed) - z.poczatek.nr, 0) +
                                std::max<std::int64_t>(z.koniec.nr - n.probka(po), 0);
    return std::array<std::int64_t, 4>{
        jest(pierwsze) + jest(ostatnie),
        (pierwsze > 0 && !jest(pierwsze - 1)) + (ostatnie + 1 < n.ileSlow() && !jest(ostatnie + 1)),
        n.siatka() ? szkoda : 0,
        std::abs(z.poczatek - czyste.poczatek) + std::abs(z.koniec - czyste.koniec)};
  });
}

// The removed ones among the words come back as they were before they were cut; else as the
// analysis had them; and what that had removed, as an uncut recording sounds.
void EdycjaTekstem::przywrocSlowa(Praca& praca, int pierwsze, int ostatnie) const {
  const auto wyciete = [&](int i) { return !tekst_.slowoZostaje(i); };
  const auto wsrodNich = [&](const Slad& s) {
    return pierwsze <= s.pierwsze && s.pierwsze <= s.ostatnie && s.ostatnie <= ostatnie &&
           std::ranges::all_of(std::views::iota(s.pierwsze, s.ostatnie + 1), wyciete);
  };
  cofnijSlady(praca.stan, wsrodNich, Okolica::dowolna);

  const auto brakujace = [&](auto skad) {
    const Pokrycie jest(praca.stan.segments.lista());
    std::vector<ZakresProbek> zakresy;
    const auto brak = [&](int i) { return wyciete(i) && !tekst_.slychacSlowo(i, jest); };
    for (const auto& [slowa, brakuje] : grupy(pierwsze, ostatnie, brak))
      if (brakuje) std::ranges::copy(skad(slowa, jest), std::back_inserter(zakresy));
    nozyczki_.przywroc(praca.stan, std::move(zakresy));
  };
  const Pokrycie analiza(ciecia_.fragmenty());
  const auto luz = [&](int sasiad) {  // of the analysis's cuts, not of the user's
    return tekst_.slowoZostaje(sasiad, analiza) ? 0 : nagranie_.probka(praca.stan.luzZastosowany);
  };
  brakujace([&](Transkrypcja::Slowa slowa, const Pokrycie& jest) {
    return analiza.pokryte(miejsce(slowa, jest, luz));
  });
  brakujace([&](Transkrypcja::Slowa slowa, const Pokrycie& jest) {
    return mowa(slowa, jest, praca.ciecia);
  });
}

// A word may have no frame of its own: where its neighbours are removed, or go now, it still comes
// back, with the frames that bring least of them.
void EdycjaTekstem::przywrocKrotkie(StanMontazu& stan, int pierwsze, int ostatnie) const {
  const Pokrycie jest(stan.segments.lista());
  std::vector<ZakresProbek> zakresy;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    if (tekst_.slowoZostaje(i) || tekst_.slowoZostaje(i, jest)) continue;
    const ZakresProbek slowo = nagranie_.probkiSlowa(i);
    const std::int64_t wokol = 2 * nagranie_.klatka() + nagranie_.sampleRate();
    zakresy.push_back(najlepszeKlatki(nagranie_, slowo, [&](ZakresProbek z) {
      std::vector<ZakresProbek> razem =
          jest.pokryte({slowo.poczatek - wokol, slowo.koniec + wokol});
      razem.push_back(z);
      const Pokrycie byloby(std::move(razem));
      const auto odwroci = [&](int sasiad) {
        return tekst_.slowoZostaje(sasiad, byloby) != tekst_.slowoZostaje(sasiad, jest);
      };
      return std::array<std::int64_t, 3>{!tekst_.slowoZostaje(i, byloby),
                                         odwroci(i - 1) + odwroci(i + 1),
                                         z.dlugosc() - byloby.ile(slowo)};
    }));
  }
  if (!zakresy.empty()) nozyczki_.przywroc(stan, std::move(zakresy));
}

// Takes earlier changes back, the newest first, as far as each of their words turns by that, once.
bool EdycjaTekstem::cofnijSlady(StanMontazu& stan, const std::function<bool(const Slad&)>& ktore,
                                Okolica okolica) const {
  bool cofniete = false;
  Pokrycie jest(stan.segments.lista());
  for (std::ptrdiff_t i = std::ssize(stan.slady->lista); i-- > 0;) {
    const Wspolna<Slad> slad = stan.slady->lista[static_cast<std::size_t>(i)];
    StanMontazu bylby = stan;
    if (!ktore(*slad) || !cofnij(bylby, *slad, okolica)) continue;
    Pokrycie byloby(bylby.segments.lista());
    const auto odwracaSie = [&](int slowo) {
      const bool zostaje = tekst_.slowoZostaje(slowo);
      return tekst_.slowoZostaje(slowo, jest) == zostaje &&
             tekst_.slowoZostaje(slowo, byloby) != zostaje;
    };
    if (!std::ranges::all_of(std::views::iota(slad->pierwsze, slad->ostatnie + 1), odwracaSie))
      continue;
    bylby.slady.zmien([&](Slady& slady) { slady.lista.erase(slady.lista.begin() + i); });
    stan = std::move(bylby);
    jest = std::move(byloby);
    cofniete = true;
  }
  return cofniete;
}

// Where words can come back: between what stays around them and their removed neighbours, into
// which slack may reach.
ZakresProbek EdycjaTekstem::miejsce(Transkrypcja::Slowa slowa, const Pokrycie& jest,
                                    const std::function<std::int64_t(int)>& luz) const {
  const Nagranie& n = nagranie_;
  const ZakresProbek one{n.probkiSlowa(slowa.pierwsze).poczatek,
                         n.probkiSlowa(slowa.ostatnie).koniec};
  ZakresProbek wynik{{0}, {n.dlugosc()}};
  const auto& zakresy = jest.zakresy();
  const auto od = std::ranges::lower_bound(zakresy, one.poczatek, {}, &ZakresProbek::poczatek);
  if (od != zakresy.begin()) wynik.poczatek = od[-1].koniec;
  const auto po = std::ranges::upper_bound(zakresy, one.koniec, {}, &ZakresProbek::koniec);
  if (po != zakresy.end()) wynik.koniec = po->poczatek;

  // The frame that they share with a neighbour stays out.
  const auto doSasiada = [&](int i) {
    return std::max<std::int64_t>(n.klatka() / 2 - 1, 0) - luz(i);
  };
  if (const int i = slowa.pierwsze - 1; i >= 0 && !tekst_.slowoZostaje(i, jest))
    wynik.poczatek =
        std::max(wynik.poczatek, std::min(n.probkiSlowa(i).koniec, one.poczatek) + doSasiada(i));
  if (const int i = slowa.ostatnie + 1; i < n.ileSlow() && !tekst_.slowoZostaje(i, jest))
    wynik.koniec =
        std::min(wynik.koniec, std::max(n.probkiSlowa(i).poczatek, one.koniec) - doSasiada(i));
  return wynik;
}

// All that is spoken there, with natural pauses.
std::vector<ZakresProbek> EdycjaTekstem::mowa(Transkrypcja::Slowa slowa, const Pokrycie& jest,
                                              std::vector<CieciaModelu::Ciecie>& ciecia) const {
  const Nagranie& n = nagranie_;
  std::vector<ZakresProbek> zakresy = mowaSlow(n, otoczenie_, slowa.pierwsze, slowa.ostatnie);

  // What is kept beside it is met, unless the cut is as long as those of the analysis.
  const std::int64_t najkrotszeCiecie = n.probka(0.2);
  const ZakresProbek tu = miejsce(slowa, jest, [](int) { return 0; });
  const bool lewy = jest.ile({tu.poczatek - 1, tu.poczatek}) > 0;
  const bool prawy = jest.ile({tu.koniec, tu.koniec + 1}) > 0;
  for (ZakresProbek& z : zakresy) {
    z = nozyczki_.klatki(z);
    if (z.poczatek < tu.poczatek + (lewy ? najkrotszeCiecie : 0)) z.poczatek = tu.poczatek;
    if (z.koniec > tu.koniec - (prawy ? najkrotszeCiecie : 0)) z.koniec = tu.koniec;
  }
  zakresy = scalone(std::move(zakresy));
  for (std::size_t i = 1; i < zakresy.size(); ++i) {
    const ParaProbek styk{zakresy[i - 1].koniec.nr, zakresy[i].poczatek.nr};
    try {
      if (const auto pewnosc = rdzen::pewnoscNowegoStyku(n.id(), styk))
        ciecia.push_back({styk.pierwsza, styk.druga, *pewnosc});
    } catch (const std::exception& blad) {
      otoczenie_.awaria("pewność styku", blad);
    }
  }
  return zakresy;
}

}  // namespace muravel::interfejs
