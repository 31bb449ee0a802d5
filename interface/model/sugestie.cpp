/*
 * Decides which pieces of the edit could go and which one to select. pewnaSugestiaUsuniecia is the
 * strict test: no word, and almost nothing but silence. wPoblizu applies it to the pieces around a
 * position, poPodziale to both halves of a split, where steadiness and then loudness decide if it
 * finds nothing. The indices returned hold only for the list that was passed in.
 */
#include "interface/model/sugestie.h"

#include "interface/stan/l10n.h"

namespace muravel::interfejs {

QString opis(const Sugestia& sugestia) {
  switch (sugestia.powod) {
    case Sugestia::cisza:
      return T("{0} s of silence", {liczba(sugestia.sekundy, 1)});
    case Sugestia::krotka_cisza:
      return T("brief silence");
    case Sugestia::jednostajny_dzwiek:
      return T("steady sound");
  }
  return {};
}

std::optional<Sugestia> Sugestie::pewnaSugestiaUsuniecia(const ListaFragmentow& segments,
                                                         int i) const {
  if (!segments.ma(i) || segments[i].cisza) return std::nullopt;
  const Seg& seg = segments[i];
  const double od = nagranie_.czas(seg.r0), to = nagranie_.czas(seg.r1), dlugosc = to - od;
  if (!(dlugosc > 0.12)) return std::nullopt;

  constexpr double naKrawedzi = 0.02;  // a word that only reaches into it doesn't count
  // In a piece at 10–12, a word that starts at 11.5 rules the piece out, and one that starts at
  // 11.99 doesn't.
  const int slowo = nagranie_.firstWordOverlappingOrAfter(od + naKrawedzi);
  if (slowo < nagranie_.ileSlow() && nagranie_.slowo(slowo).start < to - naKrawedzi)
    return std::nullopt;

  double razem = 0, najdluzsza = 0;
  for (const Cisza& cisza : nagranie_.ciszeW(od, to)) {
    // Only the part inside the piece counts: for a piece at 10–12, a silence at 9.5–11 adds 1 s.
    const double ile = std::max(std::min(to, cisza.end) - std::max(od, cisza.start), 0.0);
    razem += ile;
    najdluzsza = std::max(najdluzsza, ile);
  }
  const double udzial = razem / dlugosc;
  // A 2 s piece with silences of 1 s and 0.6 s passes, with a share of 0.8 and 1.6 s reported. The
  // shorter kind must also be quiet; an unknown level counts as 0 and fails.
  if (najdluzsza >= 0.9 && udzial >= 0.75) return Sugestia{i, Sugestia::cisza, razem};
  if (dlugosc <= 0.6 && udzial >= 0.85 && glosnosc_.wzglednyPoziom(seg).value_or(0) <= -18)
    return Sugestia{i, Sugestia::krotka_cisza, razem};
  return std::nullopt;
}

std::optional<Sugestia> Sugestie::wPoblizu(const ListaFragmentow& segments, int przy) const {
  std::optional<Sugestia> najblizsza;
  // For 5 this tries 3 to 7, cut to the list. Of two equally near the earlier one stays, as the
  // comparison is strict.
  for (int i = std::max(przy - 2, 0); i <= std::min(przy + 2, segments.size() - 1); ++i) {
    const auto sugestia = pewnaSugestiaUsuniecia(segments, i);
    if (sugestia && (!najblizsza || std::abs(i - przy) < std::abs(najblizsza->indeks - przy)))
      najblizsza = sugestia;
  }
  return najblizsza;
}

Sugestie::PoPodziale Sugestie::poPodziale(const ListaFragmentow& segments, int lewy) const {
  // Both touch the new cut with these sides.
  PoPodziale l{lewy, Strona::koniec, pewnaSugestiaUsuniecia(segments, lewy)};
  PoPodziale p{lewy + 1, Strona::poczatek, pewnaSugestiaUsuniecia(segments, lewy + 1)};
  const double dlugoscL = segments.dlugoscKlipu(lewy), dlugoscP = segments.dlugoscKlipu(lewy + 1);
  // With equal lengths the left one wins.
  const auto krotszy = [&] { return dlugoscP < dlugoscL ? p : l; };

  if (l.sugestia && p.sugestia) return krotszy();
  if (l.sugestia) return l;
  if (p.sugestia) return p;

  const auto jednostajny = [&](PoPodziale& x) {
    if (!glosnosc_.czyJednostajny(segments[x.indeks], x.strona)) return false;
    x.sugestia = {x.indeks, Sugestia::jednostajny_dzwiek};
    return true;
  };
  // Both are tested before choosing, because the test also writes the suggestion into the half
  // that krotszy may return.
  const bool jednostajnyL = jednostajny(l), jednostajnyP = jednostajny(p);
  if (jednostajnyL && jednostajnyP) return krotszy();
  if (jednostajnyL) return l;
  if (jednostajnyP) return p;

  constexpr double cicho = -6;  // decibels
  const double poziomL = glosnosc_.wzglednyPoziom(segments[lewy]).value_or(0);
  const double poziomP = glosnosc_.wzglednyPoziom(segments[lewy + 1]).value_or(0);
  // Left -3 and right -10 choose the right. Left -3 and right -4 choose the left, since -4 isn't
  // quiet enough. Only equal and quiet levels come down to length.
  if (poziomP > cicho || poziomL < poziomP) return l;
  return poziomP < poziomL ? p : krotszy();
}

}  // namespace muravel::interfejs
