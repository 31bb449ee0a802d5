/*
 * Plays scripted actions on an open editor, chosen by switches, and logs what most of them did.
 * Settings that need no waiting are applied first; then each action starts as its own coroutine,
 * reads its switch and ends at once if that gives it nothing to do. The others wait a moment
 * before they act. They all work on the same editor and can interleave at their waits, so switches
 * used together affect each other's results.
 */
#include <QRegularExpression>

#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

std::string tekst(const Zmienna& zmienna) { return zmienna.tekst().value_or(""); }

// The numbers among the parts of a text; others don't count.
template <class L>
std::vector<L> liczby(const Zmienna& zmienna, char znak) {
  std::vector<L> wynik;
  for (const QString& czesc : QString::fromStdString(tekst(zmienna)).split(znak))
    if (const auto liczba = liczba_z_tekstu<L>(czesc.trimmed().toStdString()))
      wynik.push_back(*liczba);
  return wynik;
}

// Gives for example "[0–4, cisza 4–6]" for a segment followed by a silence.
std::string lista(const ListaFragmentow& segments) {
  std::string wynik;
  for (const Seg& seg : segments)
    wynik += fmt::format("{}{}{}–{}", wynik.empty() ? "" : ", ", seg.cisza ? "cisza " : "", seg.r0,
                         seg.r1);
  return "[" + wynik + "]";
}

std::string przestawione(const ModelEdytora& m) {
  std::vector<int> wynik;
  for (int i = 0; i < m.segments().size(); ++i)
    if (m.kolory.czyPrzestawiony(i)) wynik.push_back(i);
  return fmt::format("[{}]", fmt::join(wynik, ", "));
}

std::string numer(std::optional<int> i) { return i ? std::to_string(*i) : "null"; }

// --- Each of them once, some time after the editor has opened

QCoro::Task<> przenies(Stanowisko& s) {
  // First and last segment, then the target: "2-4:7" passes segments 2, 3 and 4 with target 7. Any
  // other form skips the action.
  static const QRegularExpression wzor("^(\\d+)-(\\d+):(\\d+)$");
  const auto trafienie = wzor.match(QString::fromStdString(tekst(przelaczniki::przenies)));
  if (!trafienie.hasMatch()) co_return;
  co_await s.czekaj(1000);
  std::vector<int> indeksy;
  // The end is cut to the last segment there is. With four segments "2-9:0" takes 2 and 3; a start
  // beyond the end leaves the list empty.
  const int ostatni = std::min(trafienie.captured(2).toInt(), s.segments().size() - 1);
  for (int i = trafienie.captured(1).toInt(); i <= ostatni; ++i) indeksy.push_back(i);
  s.m.log("bench przenies: przed {}", lista(s.segments()));
  const bool zmiana = s.m.edycja.przenies(indeksy, trafienie.captured(3).toInt()).has_value();
  s.m.log("bench przenies: zmiana={} po {} sel={} wielo=[{}] przestawione={}", zmiana,
          lista(s.segments()), numer(s.m.wybor.selection()), fmt::join(s.m.wybor.wielo(), ", "),
          przestawione(s.m));
  co_await s.czekaj(1000);
  // Logged before the move, after it and after the undo, so the first and last lists can be
  // compared.
  s.m.historia.undo();
  s.m.log("bench przenies: undo {} przestawione={}", lista(s.segments()), przestawione(s.m));
}

QCoro::Task<> tekstPoOtwarciu(Stanowisko& s) {
  if (!przelaczniki::tekst.wlaczona()) co_return;
  co_await s.czekaj(1000);
  s.m.tekst.otworzTekst(true);
  // The text view gets time to open before it is checked.
  co_await s.czekaj(600);
  sprawdzTekst(s);
}

QCoro::Task<> eksporty(Stanowisko& s) {
  if (tekst(przelaczniki::eksport).empty()) co_return;
  co_await s.czekaj(1000);
  Eksport& eksport = s.m.eksport;
  eksport.osobnePliki = przelaczniki::eksportOsobno.wlaczona();
  const auto przerwij = liczba_z_tekstu<int>(tekst(przelaczniki::eksportPrzerwij));
  // Entries are separated by semicolons and split at their first colon, so the second part may
  // contain colons itself: "a:b:c" gives "a" and "b:c".
  for (const QString& pozycja : QString::fromStdString(tekst(przelaczniki::eksport)).split(';')) {
    const qsizetype dwukropek = pozycja.indexOf(':');
    // Skips an entry without a colon, where indexOf gives -1, and one with nothing before it.
    if (dwukropek < 1) continue;
    // Made anew for each export, so the delay counts from the start of that export and not of the
    // whole series.
    Minutnik przerwanie([&eksport] { eksport.anuluj(); });
    if (przerwij) przerwanie.za(std::chrono::milliseconds(*przerwij));
    // Awaited, so the exports run one after another and the message read below belongs to this
    // one.
    co_await eksport.eksportuj(pozycja.left(dwukropek).toStdString(),
                               pozycja.mid(dwukropek + 1).toStdString());
    const auto& komunikat = eksport.komunikat();
    s.m.log("bench eksport: {}", komunikat ? komunikat->tekst.toStdString() : "");
  }
}

QCoro::Task<> tablicaKolorow(Stanowisko& s) {
  if (tekst(przelaczniki::lut).empty()) co_return;
  co_await s.czekaj(2000);
  std::string stan = "OK";
  try {
    s.m.tablice.ustaw(s.m.tablice.podGlowica(), tekst(przelaczniki::lut));
  } catch (const std::exception& blad) {
    // A table that can't be set doesn't end the action: the reason takes the place of OK, and the
    // assignments are still logged.
    stan = blad.what();
  }
  std::string kolory;
  for (const auto& [klip, tablica] : s.m.tablice.doZapisu())
    kolory += fmt::format("{}{}: {}", kolory.empty() ? "" : ", ", klip, tablica);
  s.m.log("bench lut: {} kolory={{{}}}", stan, kolory);
}

QCoro::Task<> ciecia(Stanowisko& s) {
  if (tekst(przelaczniki::tnij).empty()) co_return;
  co_await s.czekaj(1000);
  // Joining comes before the cuts, so these already work on the joined segments.
  if (const auto styk = liczba_z_tekstu<int>(tekst(przelaczniki::zlacz))) {
    s.m.edycja.removeCut(*styk);
    s.m.log("bench złącz {}: segmenty={}", *styk, s.segments().size());
  }
  for (const double czas : liczby<double>(przelaczniki::tnij, ';')) {
    s.glowicaNa(czas);
    // Cuts where the playhead stands after the move, read back from it rather than taken from the
    // switch.
    const bool wynik = s.m.edycja.split(s.m.glowica.playhead());
    const auto& sugestia = s.m.wybor.sugestia();
    s.m.log("bench tnij {}: {} sel={} strona={} segmenty={} wysepka={} sugestia={}", prosta(czas),
            wynik, numer(s.m.wybor.selection()), static_cast<int>(s.m.wybor.activeSide()),
            s.segments().size(), sugestia ? std::to_string(sugestia->indeks) : "null",
            sugestia ? opis(*sugestia).toStdString() : "null");
  }
}

QCoro::Task<> ukrycia(Stanowisko& s) {
  const std::vector<int> numery = liczby<int>(przelaczniki::ukryjSciezki, ',');
  if (numery.empty()) co_return;
  co_await s.czekaj(4000);
  std::vector<std::int32_t> doUkrycia;
  // The switch names tracks by indeks, while hiding goes by trackID. Only visible tracks are
  // looked at, so the toggle below hides and doesn't bring a hidden one back.
  for (const SciezkaPodgladu* const sciezka : s.m.sciezki.sciezkiWidoczne())
    if (std::ranges::count(numery, sciezka->indeks)) doUkrycia.push_back(sciezka->trackID);
  // Done after the walk has ended, so that hiding a track can't disturb the list being walked.
  for (const std::int32_t trackID : doUkrycia) s.m.sciezki.przelaczUkrycie(trackID);
}

// The action is taken by value because it is called after the wait, when the caller's temporary is
// already gone.
QCoro::Task<> poSekundzie(Stanowisko& s, const Zmienna& przelacznik,
                          std::function<void(Stanowisko&)> co) {
  if (!przelacznik.wlaczona()) co_return;
  co_await s.czekaj(1000);
  co(s);
}

void odRazu(Stanowisko& s) {
  // The second argument never goes below zero: 50 passes 50 and 50, -30 passes -30 and 0.
  if (const auto piksele = przelaczniki::przewinPasy.liczba())
    s.m.widok.przewinPasy(*piksele, std::max(*piksele, 0.0));
  constexpr std::pair<std::string_view, JakoscPodgladu> jakosci[] = {
      {"pelna", JakoscPodgladu::pelna},
      {"polowa", JakoscPodgladu::polowa},
      {"cwiartka", JakoscPodgladu::cwiartka}};
  // A name that matches none of the three leaves the quality as it was.
  for (const auto& [nazwa, jakosc] : jakosci)
    if (przelaczniki::jakosc.rowna(nazwa)) s.serwer.ustawJakosc(jakosc);
}

}  // namespace

void akcjeEdytora(Stanowisko& s) {
  odRazu(s);
  // None is awaited: each call comes back at its first wait or at its end, so the delays run side
  // by side and not one after another.
  for (auto* const akcja : {przenies, tekstPoOtwarciu, eksporty, tablicaKolorow, ciecia, ukrycia})
    uruchom(akcja(s));
  // The playhead goes to the start and the mode is set before playing begins, so playback runs
  // that way from its first moment.
  uruchom(poSekundzie(s, przelaczniki::fastCut, [](Stanowisko& s) {
    s.glowicaNa(0);
    s.m.odtwarzacz().ustawFastCut(true);
    s.m.odtwarzacz().graj();
  }));
  uruchom(poSekundzie(s, przelaczniki::luzOkno, [](Stanowisko& s) { s.edytor.pokazSuwakLuzu(); }));
  uruchom(
      poSekundzie(s, przelaczniki::oknoEksportu, [](Stanowisko& s) { s.edytor.otworzEksport(); }));
}

}  // namespace muravel::interfejs
