/*
 * Decides from the environment what the editor does to itself, and runs it as coroutines within
 * the editor's event loop. przebieg() owns the Stanowisko that everything shares by reference, and
 * keeps it until the editor ends. The opening actions are started without being awaited, so they
 * run alongside the rest. After that one branch at most is taken: a script, else the measurement
 * of widgets, else the chosen self-tests. The self-tests run one after another, each between
 * taking a Migawka and bringing it back.
 */
#include "interface/benche/benche.h"

#include <QScreen>

#include "interface/benche/migawka.h"
#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/stan/diagnostyka.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

struct Test {
  const Zmienna& przelacznik;
  // The variable's name as text, to tell in the log which test threw.
  const char* zmienna;
  QCoro::Task<> (*wykonaj)(Stanowisko&);
};
// The order here is the order of running, when several switches are on.
const Test testy[] = {
    {przelaczniki::cofnij, "MURAVEL_COFNIJ_TEST", testCofniecia},
    {przelaczniki::glowica, "MURAVEL_GLOWICA_TEST", testGlowicy},
    {przelaczniki::przenoszenie, "MURAVEL_PRZENOSZENIE_TEST", testPrzenoszenia},
    {przelaczniki::klatki, "MURAVEL_KLATKI", testKlatek},
    {przelaczniki::luz, "MURAVEL_LUZ", testLuzu},
    {przelaczniki::projekt, "MURAVEL_PROJEKT_TEST", testProjektu},
    {przelaczniki::tekstPerf, "MURAVEL_TEKSTPERF", benchTekstu},
    {przelaczniki::podglad, "MURAVEL_PODGLAD", podgladTekstu},
    {przelaczniki::render, "MURAVEL_BENCH", benchOsi},
    {przelaczniki::odsluch, "MURAVEL_ODSLUCH", testOdsluchu},
    {przelaczniki::min, "MURAVEL_MIN", najmniejszeOkno},
    {przelaczniki::ciszaOdsluchu, "MURAVEL_CISZA_ODSLUCH", testCiszy},
    {przelaczniki::koniecOdsluchu, "MURAVEL_KONIEC_ODSLUCHU", testKonca},
    {przelaczniki::kadr, "MURAVEL_KADR_TEST", testKadru},
    {przelaczniki::kamery, "MURAVEL_KAMERY_TEST", testKamer},
};

// Two numbers with a sign between them, and nothing else.
std::optional<std::pair<double, double>> para(const Zmienna& zmienna, QChar znak) {
  // An unset variable gives one empty part and so no pair. Lower case lets "1340X837" split at 'x'
  // as well. With '-' as the sign, "10-20" gives 10 and 20, while "-5-20" falls into three parts
  // and is refused.
  const QStringList czesci =
      QString::fromStdString(zmienna.tekst().value_or("")).toLower().split(znak);
  if (czesci.size() != 2) return std::nullopt;
  const auto a = liczba_z_tekstu<double>(czesci[0].trimmed().toStdString());
  const auto b = liczba_z_tekstu<double>(czesci[1].trimmed().toStdString());
  if (!a || !b) return std::nullopt;
  return std::pair(*a, *b);
}

// --- What the window shows at first

void ustawOkno(Stanowisko& s) {
  const auto rozmiar = para(przelaczniki::okno, 'x');
  if (!rozmiar) return;
  QWidget& okno = *s.edytor.window();
  const QSize nowy(najblizsza_calkowita<int>(rozmiar->first),
                   najblizsza_calkowita<int>(rozmiar->second));
  okno.resize(nowy);
  // The rectangle has the new size, so centring it on the free area of the screen gives the corner
  // to move to, whatever size the window had before.
  QRect gdzie(QPoint(), nowy);
  gdzie.moveCenter(okno.screen()->availableGeometry().center());
  okno.move(gdzie.topLeft());
  linia(fmt::format("[bench start] MURAVEL_OKNO: {}×{}", nowy.width(), nowy.height()));
}

void zaznaczFragment(Stanowisko& s) {
  const auto ktory = liczba_z_tekstu<int>(przelaczniki::zaznacz.tekst().value_or(""));
  // Text that isn't a number, or a piece the edit doesn't have, leaves the selection alone.
  if (!ktory || !s.segments().ma(*ktory)) return;
  s.zaznacz(*ktory, Strona::poczatek);
  // Pieces are counted from 0 in the variable and from 1 in the message: 0 prints "fragment 1".
  linia(fmt::format("[bench start] MURAVEL_ZAZNACZ: fragment {}", *ktory + 1));
}

QCoro::Task<> akcjeStartu(Stanowisko& s) {
  const auto widok = para(przelaczniki::widok, '-');
  co_await s.czekaj(1600);
  ustawOkno(s);
  zaznaczFragment(s);
  // The end must lie after the start, as their difference is the divisor below: "10-20" in a view
  // 1200 px wide gives 120 px/s.
  if (widok && widok->second > widok->first) {
    co_await s.czekaj(300);
    s.pokaz(widok->first, s.m.widok.szerokoscWidoku() / (widok->second - widok->first));
    linia(fmt::format("[bench start] MURAVEL_WIDOK: {}–{} s", prosta(widok->first),
                      prosta(widok->second)));
  }
  if (przelaczniki::graj.wlaczona()) {
    co_await s.czekaj(1000);
    linia("[bench start] MURAVEL_GRAJ: odsłuch od 0 s");
    s.glowicaNa(0);
    s.m.odtwarzacz().graj();
  }
}

// --- The tests that were chosen, one after another

QCoro::Task<> wykonajTesty(Stanowisko& s) {
  co_await s.czekaj(1000);
  co_await s.gotowyEdytor();
  for (const Test& test : testy) {
    if (!test.przelacznik.wlaczona()) continue;
    // Taken anew for each test that is switched on, just before it starts, so it holds the state
    // the previous test was rolled back to.
    const Migawka migawka(s.m);
    try {
      co_await test.wykonaj(s);
    } catch (const std::exception& blad) {
      linia(fmt::format("[bench {}] WYJĄTEK {}", test.zmienna, blad.what()));
      zapiszWyjatek("bench", blad.what());  // with where it came from
    }
    migawka.przywroc(s);
  }
  linia("[bench] wszystkie benche zakończone");
}

QCoro::Task<> przebieg(Edytor& edytor) {
  Stanowisko s(edytor);
  akcjeEdytora(s);
  const bool start = przelaczniki::okno.ustawiona() || przelaczniki::zaznacz.ustawiona() ||
                     przelaczniki::widok.ustawiona() || przelaczniki::graj.wlaczona();
  if (start) uruchom(akcjeStartu(s));

  // A script comes first: when one is named, the measurement and the self-tests are skipped even
  // if their switches are on.
  const std::string skrypt = srodowisko::scenariusz.tekst().value_or("");
  if (!skrypt.empty()) {
    co_await s.czekaj(0);
    co_await scenariusz(s, skrypt);
  } else if (przelaczniki::skladniki.wlaczona()) {
    co_await s.czekaj(0);
    co_await benchSkladnikow(s);
  } else if (std::ranges::any_of(testy, [](auto& t) { return t.przelacznik.wlaczona(); })) {
    co_await wykonajTesty(s);
  }
  // Keeps this frame, and with it s, in place. akcjeStartu() holds a reference to s and may still
  // be waiting when the branches above are done.
  co_await Odbior<Nic>(s.zycie);  // for as long as the editor lives
}

}  // namespace

void uruchomBenche(Edytor& edytor) { uruchom(przebieg(edytor)); }

}  // namespace muravel::interfejs
