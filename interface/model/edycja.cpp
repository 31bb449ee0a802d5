/*
 * Changes the list of pieces. Each edit first checks whether it can be done, then alters a copy of
 * the state, sets the selection and hands the copy to historia_.zmien. Along with the pieces it
 * keeps two sets of source samples in step: handMade for cuts made by split, and przeniesione for
 * the starts of moved pieces.
 */
#include "interface/model/edycja.h"

#include "wspolne/liczby.h"

namespace muravel::interfejs {

bool Edycja::split(double x) {
  const ListaFragmentow& segments = montaz_.segments();
  const auto i = segments.klipPod(x);
  if (!i || segments[*i].cisza) return false;
  const auto [r0, r1, cisza] = segments[*i];
  // A piece from sample 100000 that starts at 4 s, split at 5 s with 48000 Hz, is cut at 148000,
  // then put on a frame.
  const std::int64_t ciecie =
      nagranie_.doKlatki(r0 + nagranie_.probka(x - segments.startKlipu(*i)));
  const std::int64_t najkrotszy = nagranie_.sampleRate() / 100;
  // Both halves must be longer than 10 ms. This is tested after the rounding, which can move the
  // cut to an edge.
  if (ciecie <= r0 + najkrotszy || ciecie >= r1 - najkrotszy) return false;

  StanMontazu nowy = montaz_.stan();
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    lista[static_cast<std::size_t>(*i)].r1 = ciecie;
    lista.insert(lista.begin() + *i + 1, Seg{ciecie, r1});
  });
  nowy.handMade.zmien([&](ZbiorProbek& reczne) { reczne.dodaj(ciecie); });
  // The second half of a moved piece counts as moved too, and is known by its own start.
  if (nowy.przeniesione->ma(r0))
    nowy.przeniesione.zmien([&](ZbiorProbek& przeniesione) { przeniesione.dodaj(ciecie); });
  ++historia_.liczniki.podzialy;
  wybor_.wybierz(i);
  historia_.zmien(std::move(nowy));
  wybor_.poPodziale(*i);
  return true;
}

void Edycja::killClip(int i) {
  if (montaz_.segments().ma(i)) usun({i});
}

void Edycja::killSelected() { usun(wybor_.zaznaczone()); }

void Edycja::usun(const std::vector<int>& indeksy) {
  if (indeksy.empty()) return;
  StanMontazu nowy = montaz_.stan();
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    // From the back, so that the indices still to come stay right: of 1 and 3, 3 goes first.
    for (const int i : indeksy | std::views::reverse)
      if (i < std::ssize(lista)) lista.erase(lista.begin() + i);
  });
  historia_.liczniki.usunieteKlipy += static_cast<int>(indeksy.size());
  wybor_.wybierz(indeksy.front());
  historia_.zmien(std::move(nowy));
}

void Edycja::removeCut(int i) {
  const ListaFragmentow& segments = montaz_.segments();
  if (!segments.ma(i - 1) || !segments.ma(i) || segments[i - 1].cisza || segments[i].cisza) return;
  const Seg lewy = segments[i - 1], prawy = segments[i];

  StanMontazu nowy = montaz_.stan();
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    // [100, 200) and [300, 400) become [100, 400). With max the left piece never gets shorter, as
    // when the right one lies inside it.
    lista[static_cast<std::size_t>(i - 1)].r1 = std::max(lewy.r1, prawy.r1);
    lista.erase(lista.begin() + i);
  });
  // The join is gone, so neither of its edges may stay marked as made by hand.
  nowy.handMade.zmien([&](ZbiorProbek& reczne) {
    reczne.usun(lewy.r1);
    reczne.usun(prawy.r0);
  });
  ++historia_.liczniki.usunieteCiecia;
  wybor_.wybierz(i - 1);
  historia_.zmien(std::move(nowy));
}

std::optional<Edycja::Cofalne> Edycja::cofalne() const {
  const ListaFragmentow& segments = montaz_.segments();
  const auto wybrany = wybor_.selection();
  if (!wybrany || segments[*wybrany].cisza) return std::nullopt;

  constexpr double najmniej = 0.001;  // seconds worth giving back
  const auto brzeg = [&](DoCofniecia co, double ile) -> std::optional<Cofalne> {
    if (ile > najmniej) return Cofalne{co, ile};
    return std::nullopt;
  };
  // Joins are numbered by the piece to their right: 0 is before the first piece, size() after the
  // last.
  const int prawy = *wybor_.aktywnyStyk();
  if (prawy == 0) return brzeg(DoCofniecia::poczatek, nagranie_.czas(segments[0].r0));
  if (prawy == segments.size())
    return brzeg(DoCofniecia::koniec,
                 nagranie_.czas(nagranie_.doKlatki(nagranie_.dlugosc()) - segments[*wybrany].r1));

  if (segments[prawy - 1].cisza || segments[prawy].cisza) return std::nullopt;
  const double przerwa = nagranie_.czas(segments[prawy].r0 - segments[prawy - 1].r1);
  if (przerwa < 0) return std::nullopt;  // the next piece begins earlier in the source
  // A gap of 0.4 s is material to give back. Up to 1 ms, as after a split, where it is 0, the
  // pieces only merge.
  if (przerwa > najmniej) return Cofalne{DoCofniecia::styk, przerwa};
  return Cofalne{DoCofniecia::zlaczenie, std::nullopt};
}

void Edycja::cofnij() {
  const auto cofane = cofalne();
  if (!cofane) return;
  if (cofane->co == DoCofniecia::styk || cofane->co == DoCofniecia::zlaczenie)
    return removeCut(*wybor_.aktywnyStyk());

  StanMontazu nowy = montaz_.stan();
  // The first piece will start at 0, so its mark has to follow. This must read r0 before the
  // change below.
  if (cofane->co == DoCofniecia::poczatek && nowy.przeniesione->ma(nowy.segments[0].r0))
    nowy.przeniesione.zmien([](ZbiorProbek& przeniesione) { przeniesione.dodaj(0); });
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    if (cofane->co == DoCofniecia::poczatek)
      lista.front().r0 = 0;
    else
      lista.back().r1 = nagranie_.doKlatki(nagranie_.dlugosc());
  });
  historia_.zmien(std::move(nowy), Historia::Glowa::w_miejscu);
}

// The indices must ascend without repeats: the search, the test for no change and the erasing all
// rely on it.
std::optional<int> Edycja::przenies(std::vector<int> indeksy, int przed) {
  const ListaFragmentow& segments = montaz_.segments();
  std::erase_if(indeksy, [&](int i) { return !segments.ma(i); });
  przed = std::clamp(przed, 0, segments.size());
  const int ile = static_cast<int>(indeksy.size());
  // With all pieces moving, none is left to put them before.
  if (ile == 0 || ile >= segments.size()) return std::nullopt;
  const auto wczesniejsze = std::ranges::lower_bound(indeksy, przed) - indeksy.begin();
  // Pieces taken from before the target shift it: of five, moving 0 and 1 before 4 gives 4 - 2 =
  // 2, and the order 2, 3, 0, 1, 4.
  const int miejsce = przed - static_cast<int>(wczesniejsze);
  // Pieces 1 and 2 put before 1, 2 or 3 all come to place 1, where they are already.
  if (indeksy.front() == miejsce && indeksy.back() == miejsce + ile - 1) return std::nullopt;

  StanMontazu nowy = montaz_.stan();
  std::vector<Seg> przenoszone;
  for (const int i : indeksy) przenoszone.push_back(segments[i]);
  nowy.przeniesione.zmien([&](ZbiorProbek& przeniesione) {
    for (const Seg& seg : przenoszone) przeniesione.dodaj(seg.r0);
  });
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    for (const int i : indeksy | std::views::reverse) lista.erase(lista.begin() + i);
    lista.insert(lista.begin() + miejsce, przenoszone.begin(), przenoszone.end());
  });
  wybor_.wybierz(miejsce);
  historia_.zmien(std::move(nowy));
  if (ile > 1) wybor_.zaznaczBlok(miejsce, ile);  // it stays one
  return miejsce;
}

bool Edycja::wstawCisze() {
  const auto miejsce = miejsceCiszy();
  if (!miejsce) return false;
  const int wybrany = *wybor_.selection();
  std::int64_t dlugosc = nagranie_.probka(2.0);
  if (nagranie_.siatka()) dlugosc = dosun_dlugosc(*nagranie_.siatka(), dlugosc);

  StanMontazu nowy = montaz_.stan();
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    // Silence has only a length, written as samples from 0; these are no place in the source.
    lista.insert(lista.begin() + *miejsce, {0, dlugosc, true});
  });
  wybor_.pusc();
  // The same piece stays selected: with piece 3 selected, silence at 3 makes it 4, and silence at
  // 4 leaves it 3.
  wybor_.wybierz(wybrany >= *miejsce ? wybrany + 1 : wybrany);
  historia_.zmien(std::move(nowy));
  return true;
}

}  // namespace muravel::interfejs
