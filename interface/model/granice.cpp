/*
 * Moves the edges of pieces, by a drag or by steps between the core's anchors, and catches times
 * at anchors nearby. move and stepBoundary both rely on przesuniety, which builds a complete new
 * state or gives nothing and leaves montaz_ as it is; the result goes to historia_. limits sets
 * the room that an edge has. etykieta and cueKotwicy put an anchor into words.
 */
#include "interface/model/granice.h"

#include <QRegularExpression>

#include "interface/bridge/wywolania.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// How a kind of anchor reads, and where its cue begins.
enum class Wskazowka { brak, slowo_od, slowo_przed, nastepne_slowo };
struct Rodzaj {
  std::string_view nazwa, bezSlowa, zeSlowem;
  Wskazowka wskazowka;
};
// An unknown name gets the last row, so "model" has to stay at the end.
const Rodzaj& rodzaj(std::string_view nazwa) {
  using enum Wskazowka;
  static constexpr Rodzaj rodzaje[] = {
      {"word", "start of {0}", "start of {0}", slowo_od},
      {"wordEnd", "end of speech", "end of {0}", slowo_przed},
      {"silence", "end of silence", "before {0}", nastepne_slowo},
      {"onset", "speech onset", "attack of {0}", nastepne_slowo},
      {"audioSilence", "silence", "silence", brak},
      {"audioVeryQuiet", "very quiet sound", "very quiet sound", brak},
      {"audioQuieter", "quieter sound", "quieter sound", brak},
      {"audioQuiet", "quiet sound", "quiet sound", brak},
      {"audioSound", "sound", "sound", brak},
      {"audioLoud", "loud sound", "loud sound", brak},
      {"model", "model", "model", brak}};
  const auto znaleziony = std::ranges::find(rodzaje, nazwa, &Rodzaj::nazwa);
  return znaleziony == std::end(rodzaje) ? std::end(rodzaje)[-1] : *znaleziony;
}

}  // namespace

// An anchor "silence" reads “before” and the quoted word when it has a quote, and "end of silence"
// when it has none.
QString etykieta(const Kotwica& kotwica) {
  const Rodzaj& r = rodzaj(kotwica.rodzaj);
  if (kotwica.cytat) return T(r.zeSlowem, {T("“{0}”", {QString::fromStdString(*kotwica.cytat)})});
  return T(r.bezSlowa, {T("word")});
}

double Granice::boundary(int i, Strona strona) const {
  const ListaFragmentow& segments = montaz_.segments();
  if (!segments.ma(i)) return 0;
  return nagranie_.czas(strona == Strona::poczatek ? segments[i].r0 : segments[i].r1);
}

// From the piece's own other edge to the nearest piece in the source, wherever that one stands in
// the list. For a piece 100–200 with others at 0–50 and 300–400, the start may lie in 50–200 and
// the end in 100–300.
ParaProbek Granice::limits(int i, Strona strona) const {
  if (!montaz_.segments().ma(i)) return {};
  const Seg seg = montaz_.segments()[i];
  // A piece that reaches past the recording's length still gets a range with its own end in it;
  // std::clamp needs ordered bounds.
  std::int64_t poczatek = 0, koniec = std::max(nagranie_.dlugosc(), seg.r1);
  for (const Seg& inny : montaz_.segments()) {
    if (inny.cisza) continue;
    if (seg.r0 >= inny.r1) poczatek = std::max(poczatek, inny.r1);
    if (inny.r0 >= seg.r1) koniec = std::min(koniec, inny.r0);
  }
  return strona == Strona::koniec ? ParaProbek{seg.r0, koniec} : ParaProbek{poczatek, seg.r1};
}

std::optional<StanMontazu> Granice::przesuniety(int i, Strona strona, double czas) const {
  const ListaFragmentow& segments = montaz_.segments();
  if (!segments.ma(i) || segments[i].cisza) return std::nullopt;
  const auto [r0, r1, cisza] = segments[i];
  const auto [od, to] = limits(i, strona);
  std::int64_t nowa = std::clamp(nagranie_.probka(czas), od, to);
  // Rounding to a frame can lead out of the limits again, so they are applied twice. They win over
  // the frame.
  nowa = std::clamp(nagranie_.doKlatki(nowa), od, to);

  // A piece stays 50 ms long, and in whole frames; one that is shorter can only grow.
  const bool rosnie = strona == Strona::koniec;  // towards later samples
  const std::int64_t stara = rosnie ? r1 : r0, druga = rosnie ? r0 : r1;
  const auto dlugosc = [&](std::int64_t krawedz) { return std::abs(krawedz - druga); };
  const auto krawedzPo = [&](std::int64_t ile) {
    return nagranie_.doKlatki(rosnie ? druga + ile : druga - ile);
  };
  // At 48 kHz this is 2400 samples, or the piece's whole length if that is less. With frames of
  // 1920, a start at 0 and an end at 9600, 2400 rounds to 1920, which is too short; one frame more
  // gives 3840, and the end can't come closer. If even that is longer than the piece, the edge
  // stays put.
  const std::int64_t najmniej = std::min<std::int64_t>(nagranie_.sampleRate() / 20, r1 - r0);
  std::int64_t najblizsza = krawedzPo(najmniej);
  if (dlugosc(najblizsza) < najmniej) najblizsza = krawedzPo(najmniej + nagranie_.klatka());
  if (dlugosc(najblizsza) > r1 - r0) najblizsza = stara;
  if (dlugosc(nowa) < dlugosc(najblizsza)) nowa = najblizsza;
  if (nowa == stara) return std::nullopt;

  StanMontazu nowy = montaz_.stan();
  // The other side of a split stays where it is, and the user's.
  bool wspolna = false;
  // Another piece with an edge at the same sample means a split. przepiszAutorstwo takes the mark
  // away from that sample, so it is put back for the edge that remains.
  for (int k = 0; k < segments.size(); ++k)
    wspolna |= k != i && !segments[k].cisza && (segments[k].r0 == stara || segments[k].r1 == stara);
  nowy.handMade.zmien([&](ZbiorProbek& reczne) {
    const bool reczna = reczne.ma(stara);
    przepiszAutorstwo(reczne, stara, nowa);
    if (reczna && wspolna) reczne.dodaj(stara);
  });
  // przeniesione knows a piece by its first sample, so only a moved start has to be entered anew.
  if (strona == Strona::poczatek && nowy.przeniesione->ma(stara))
    nowy.przeniesione.zmien([&](ZbiorProbek& przeniesione) {
      przeniesione.usun(stara);
      przeniesione.dodaj(nowa);
    });
  nowy.segments.zmien([&](std::vector<Seg>& lista) {
    Seg& seg = lista[static_cast<std::size_t>(i)];
    (strona == Strona::koniec ? seg.r1 : seg.r0) = nowa;
  });
  return nowy;
}

// An edge brought to where the model has one counts as the model's again; anywhere else it is the
// user's.
void Granice::przepiszAutorstwo(ZbiorProbek& reczne, std::int64_t skad, std::int64_t dokad) const {
  reczne.usun(skad);
  if (ciecia_.krawedzModelu(dokad))
    reczne.usun(dokad);
  else
    reczne.dodaj(dokad);
}

void Granice::move(int i, Strona strona, double czas) {
  if (auto nowy = przesuniety(i, strona, czas)) historia_.krok(std::move(*nowy));
}

// move doesn't count itself, so a drag of many moves adds one to the counter.
void Granice::zakonczPrzesuwanie() {
  ++historia_.liczniki.ruchyGranic;
  historia_.poZmianie();
}

// Without a selection, a suitable anchor or an actual move it gives false before anything is
// counted or changed.
bool Granice::stepBoundary(Strona strona, Kierunek kierunek) {
  const auto wybrany = wybor_.selection();
  const auto kotwica = wybrany ? nextRung(*wybrany, strona, kierunek) : std::nullopt;
  auto nowy = kotwica ? przesuniety(*wybrany, strona, kotwica->czas) : std::nullopt;
  if (!nowy) return false;
  ++historia_.liczniki.ruchyGranic;
  wybor_.wybierz(*wybrany, strona);
  historia_.zmien(std::move(*nowy));
  return true;
}

std::optional<Kotwica> Granice::nextRung(int i, Strona strona, Kierunek kierunek) const {
  const ListaFragmentow& segments = montaz_.segments();
  if (!segments.ma(i) || segments[i].cisza) return std::nullopt;
  const double teraz = boundary(i, strona);
  std::vector<Kotwica> szczeble;
  // When the core fails the list stays empty, and the answer is that there is no rung.
  try {
    szczeble = rdzen::kotwiceSzczeble(nagranie_.id(),
                                      {.czas = teraz, .przed = 2, .po = 2, .szczebel = 10});
  } catch (const std::exception& blad) {
    otoczenie_.awaria("drabina", blad);
  }

  constexpr double odstep = 0.02;  // from where the edge is, and from the piece's other one
  const auto [od, to] = limits(i, strona);
  // Only the bound that is the piece's own other edge is drawn in by 20 ms; an anchor right at a
  // neighbour can be reached.
  const double najwczesniej = nagranie_.czas(od) + (strona == Strona::koniec ? odstep : 0);
  const double najpozniej = nagranie_.czas(to) - (strona == Strona::poczatek ? odstep : 0);
  const std::int64_t granica = strona == Strona::koniec ? segments[i].r1 : segments[i].r0;
  // An anchor that rounds to the frame where the edge already stands is passed over; choosing it
  // would move nothing, and each further step would find it again.
  const auto mozna = [&](const Kotwica& k) {
    return nagranie_.doKlatki(nagranie_.probka(k.czas)) != granica &&
           (kierunek == Kierunek::dalej ? k.czas > teraz + odstep && k.czas <= najpozniej
                                        : k.czas < teraz - odstep && k.czas >= najwczesniej);
  };
  // The search takes the first that fits, so going back the list is turned round to meet the
  // nearest first. This relies on the core giving it in order of time.
  if (kierunek == Kierunek::wstecz) std::ranges::reverse(szczeble);
  const auto szczebel = std::ranges::find_if(szczeble, mozna);
  if (szczebel == szczeble.end()) return std::nullopt;
  return *szczebel;
}

QString Granice::cueKotwicy(const Kotwica& kotwica) const {
  static const QRegularExpression obce("[^\\p{L}\\p{N}'’-]",
                                       QRegularExpression::UseUnicodePropertiesOption);
  constexpr int znakow = 7;
  int i = 0;
  switch (rodzaj(kotwica.rodzaj).wskazowka) {
    case Wskazowka::brak:
      return {};
    case Wskazowka::slowo_od:
      // The 5 ms allow for an anchor that lies slightly after the start of its own word, which
      // would otherwise give the next one.
      i = nagranie_.firstWordAtOrAfter(kotwica.czas - 0.005);
      break;
    case Wskazowka::slowo_przed:
      i = nagranie_.firstWordAtOrAfter(kotwica.czas) - 1;
      break;
    case Wskazowka::nastepne_slowo:
      i = nagranie_.firstWordAtOrAfter(kotwica.czas);
      break;
  }
  // An anchor before the first word has no word in front of it.
  if (i < 0) return {};
  QString wynik;
  // Words are added until there are 7 characters, then cut there: "to jest dom" gives "to jest…".
  // One that is only punctuation is skipped.
  for (; i < nagranie_.ileSlow() && wynik.size() < znakow; ++i) {
    const QString slowo = QString::fromStdString(nagranie_.slowo(i).w).remove(obce);
    if (!slowo.isEmpty()) wynik += (wynik.isEmpty() ? "" : " ") + slowo;
  }
  return wynik.isEmpty() ? wynik : wynik.left(znakow).trimmed() + "…";
}

void Granice::ustawPrzyciaganie(bool wlaczone) {
  if (wlaczone == przyciaganie_) return;
  przyciaganie_ = wlaczone;
  otoczenie_.zmiany.powiadom();
}

double Granice::snapped(double czas, const Przyciagane& jak) const {
  if (!przyciaganie_) return czas;
  // An edge that has come far is moved fast: it is caught from farther away.
  const bool szybko = std::abs(jak.skok) > 0.75;
  // A jump of 2 s widens the window to 0.16 s, and from about 3.1 s on it is 0.25 s. It is never
  // narrower than the one asked for.
  const double okno =
      szybko ? std::max(jak.okno, std::min(std::abs(jak.skok) * 0.08, 0.25)) : jak.okno;
  // The playhead wins over any anchor, even a closer one, and the core isn't asked.
  if (jak.glowica && std::abs(*jak.glowica - czas) <= okno) return *jak.glowica;
  try {
    const auto kotwica = rdzen::kotwicaNajblizsza(
        nagranie_.id(),
        {.czas = czas,
         .okno = okno,
         .wg_rodzaju = szybko,
         .strona =
             jak.strona ? std::optional(static_cast<std::uint8_t>(*jak.strona)) : std::nullopt});
    return kotwica ? kotwica->czas : czas;
  } catch (const std::exception& blad) {
    // A failure is reported, and the time stays where it was.
    otoczenie_.awaria("dociąganie", blad);
    return czas;
  }
}

// Near the playhead the blade takes its place, and the first member tells so. Elsewhere the edited
// time goes to the source, is snapped there and comes back; where rawTime gives nothing, it is
// only rounded to a frame.
Granice::Ostrze Granice::ostrzeNa(double x, double odGlowicy) const {
  if (przyciaganie_ && std::abs(odGlowicy) <= 7)
    return {true, glowica_.doKlatkiEdited(glowica_.playhead())};
  x = std::max(x, 0.0);
  if (const auto zrodlo = montaz_.segments().rawTime(x); przyciaganie_ && zrodlo) {
    // The window is 8 divided by the scale, so it shrinks as the view is zoomed in: at 100 per
    // second it is 0.08 s.
    const double nowe = snapped(*zrodlo, {.okno = 8 / widok_.pps(), .strona = Strona::poczatek});
    if (nowe != *zrodlo)
      x = montaz_.segments().editedTime(nagranie_.probka(nowe), glowica_.playhead());
  }
  return {false, glowica_.doKlatkiEdited(x)};
}

}  // namespace muravel::interfejs
