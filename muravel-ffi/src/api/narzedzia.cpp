/*
 * Answers the editor's questions about an open project: where speech runs, how sure a join is,
 * which anchors lie near a time, and how slack would shift the cuts. Each question fetches the
 * shared analysis or anchors by the project's id, turns the request into arguments for the cutting
 * functions and gives back plain records. Slack takes two steps: luz_przesuniecia makes a map, and
 * luz_zastosuj applies it to segments.
 */
#include "muravel-ffi/src/api/narzedzia.h"

#include <unordered_set>

#include "cut/ciecia.h"
#include "cut/luz.h"
#include "cut/ramki.h"
#include "model/opis.h"
#include "muravel-ffi/src/api/kotwice.h"
#include "project/otwarte.h"
#include "wspolne/liczby.h"
#include "wspolne/siatka_klatek.h"

namespace muravel::api {
namespace {

// Of a description such as: the end of the word «tak».
std::optional<std::string> cytat(std::string_view opis) {
  // The marks may take more than one byte, so their size is skipped rather than one character. The
  // example above gives: tak. If either mark is missing, there is no quotation.
  constexpr std::string_view otwarcie = "«", zamkniecie = "»";
  const std::size_t poczatek = opis.find(otwarcie);
  if (poczatek == opis.npos) return std::nullopt;
  opis.remove_prefix(poczatek + otwarcie.size());
  const std::size_t koniec = opis.find(zamkniecie);
  if (koniec == opis.npos) return std::nullopt;
  return std::string(opis.substr(0, koniec));
}

Kotwica kotwica(const ZnacznikKotwicy& znacznik) {
  return {.czas = znacznik.czas,
          .rodzaj = std::string(nazwa_rodzaju(znacznik.rodzaj)),
          .opis = znacznik.opis,
          .cytat = cytat(znacznik.opis)};
}

std::optional<Kotwica> kotwica(const ZnacznikKotwicy* znacznik) {
  // A null pointer means that the search found nothing; otherwise the overload above copies the
  // marker.
  if (!znacznik) return std::nullopt;
  return kotwica(*znacznik);
}

}  // namespace

std::vector<Bieg> biegi_mowy(IdProjektu id, SzukaneBiegi gdzie) {
  const auto analiza = analiza_projektu(id.tekst);
  return muravel::biegi_mowy(opis_modelu(analiza->modelID).siatka, analiza->prob,
                             {.gdzie = {{gdzie.poczatek}, {gdzie.koniec}},
                              .czestotliwosc = analiza->sampleRate,
                              .prog = gdzie.prog,
                              .najkrotszy_bieg = gdzie.najkrotszy});
}

std::optional<double> pewnosc_nowego_styku(IdProjektu id, ParaProbek styk) {
  const auto analiza = analiza_projektu(id.tekst);
  // Without the model's probabilities there is nothing to judge the join by, so the answer is
  // empty, not zero.
  if (analiza->prob.empty()) return std::nullopt;
  const auto sekundy = [&](std::int64_t probka) {
    // Sample 24000 at 48000 a second is 0.5 s.
    return static_cast<double>(probka) / static_cast<double>(analiza->sampleRate);
  };
  return pewnosc_styku(opis_modelu(analiza->modelID).siatka, analiza->prob, sekundy(styk.pierwsza),
                       sekundy(styk.druga));
}

std::optional<Kotwica> kotwica_najblizsza(IdProjektu id, SzukanaKotwica gdzie) {
  // Held to the end of the call, so the set can't go away before the marker found in it is copied.
  const auto kotwice = kotwice_projektu(id.tekst);
  return kotwica(najblizsza_kotwica(*kotwice, gdzie.czas, gdzie.okno,
                                    pierwszenstwo(gdzie.wg_rodzaju, gdzie.strona)));
}

std::optional<Kotwica> kotwica_najcichsza(IdProjektu id, SzukanaCisza gdzie) {
  const auto kotwice = kotwice_projektu(id.tekst);
  // Searches only the `dzwiek` anchors, while kotwica_najblizsza is given the whole set.
  return kotwica(pierwszy_w_oknie(kotwice->dzwiek, {gdzie.od_czasu, gdzie.do_czasu}, gdzie.cel));
}

std::vector<Kotwica> kotwice_szczeble(IdProjektu id, SzukaneSzczeble gdzie) {
  const auto kotwice = kotwice_projektu(id.tekst);
  std::vector<Kotwica> wynik;
  // The window is given as distances from the time: 10 with `przed` 2 and `po` 3 means from 8 to
  // 13.
  for (const ZnacznikKotwicy& znacznik : szczeble_kotwic(
           *kotwice, gdzie.czas, {gdzie.czas - gdzie.przed, gdzie.czas + gdzie.po}, gdzie.szczebel))
    wynik.push_back(kotwica(znacznik));
  return wynik;
}

MapaLuzu luz_przesuniecia(IdProjektu id, std::vector<Seg> segments, OpcjeLuzu opcje) {
  const auto kotwice = kotwice_projektu(id.tekst);
  const std::unordered_set<std::int64_t> stale(opcje.stale.begin(), opcje.stale.end());
  const auto siatka = czas_klatki(opcje.klatki, opcje.czestotliwosc);
  // Half the slack, but at most 0.1 s: slack of 0.12 gives 0.06, slack of 0.5 gives 0.1.
  const double hz = opcje.czestotliwosc, zasieg = std::min(opcje.luz / 2, 0.1);
  // An anchor near the place where the slack would end: a cut sounds better there.
  const auto dobierz_kotwice = [&](Probka od, Probka ku, Probka cel) -> std::optional<Probka> {
    const double t = static_cast<double>(cel.nr) / hz;
    // The window never reaches beyond `od` and `ku`. With the target at 5.0 s, a reach of 0.1 and
    // `od` at 4.95, it runs from 4.95 to 5.1.
    const OknoCzasu okno{std::max(static_cast<double>(od.nr) / hz, t - zasieg),
                         std::min(static_cast<double>(ku.nr) / hz, t + zasieg)};
    const ZnacznikKotwicy* const kotwica = pierwszy_w_oknie(kotwice->dzwiek, okno, t);
    if (!kotwica) return std::nullopt;
    // Back from seconds to the nearest whole sample: 5.02 s at 48000 is 240960.
    return Probka{najblizsza_calkowita(kotwica->czas * hz)};
  };
  // The functions given here refer to this call's variables, so they may run only until it
  // returns. Positions listed in `stale` may not be moved, and without a frame grid alignment
  // leaves a position as it is.
  return przesuniecia_luzu(
      segments,
      {.luz = opcje.luz,
       .czestotliwosc = opcje.czestotliwosc,
       .koniec_nagrania = {opcje.dlugosc},
       .wolno_przesunac = [&](Probka p) { return !stale.contains(p.nr); },
       .wyrownaj = [&](Probka p) { return siatka ? Probka{na_klatke(*siatka, p.nr)} : p; },
       .dobierz_kotwice = dobierz_kotwice});
}

std::vector<Seg> luz_zastosuj(MapaLuzu mapa, std::vector<Seg> segments) {
  return zastosuj_luz(mapa, std::move(segments));
}

}  // namespace muravel::api
