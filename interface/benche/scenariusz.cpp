/*
 * Drives the editor through a scripted session and reports how long edits take and how smoothly
 * the view moves. The free coroutine at the end is the entry: it runs the opening measurements,
 * waits for the editor, picks one script by name and then ends the event loop. Scripts run as one
 * chain of awaited steps, so each finds the scale, playhead and selection that the step before
 * left. Frame statistics come from the shared Plynnosc, between a call that opens a stage and one
 * that closes it under a name; direct calls are timed with a stopwatch.
 */
#include "interface/benche/scenariusz.h"

#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/podstawy/plynnosc.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {

// The view takes a factor, not a scale: going from 10 to 40 px/s asks for 4. The floor keeps the
// division away from zero. Zooming is about the middle of the view.
void Scenariusz::skala(double pps) {
  m.widok.zoom(pps / std::max(m.widok.pps(), 1e-9), m.widok.szerokoscWidoku() / 2,
               Widok::Jak::od_razu);
}

void Scenariusz::usun(int i) {
  m.wybor.selectClip(i);
  m.edycja.killSelected();
}

// Counts only what happens before `co` returns; work it leaves for later frames shows up in the
// stage statistics instead.
double Scenariusz::czas(const std::function<void()>& co) {
  const Stoper stoper;
  co();
  return stoper.ms();
}

// Closes the running stage and opens the next, so a stage must already be open: graj() opens the
// first one under the same switch.
void Scenariusz::etap(const char* nazwa) {
  if (!przelaczniki::etapy.wlaczona()) return;
  Plynnosc::wspolna().zamknijEtap(nazwa);
  Plynnosc::wspolna().otworzEtap();
}

QCoro::Task<> Scenariusz::ruch(double sekundy, std::function<void(double)> krok) {
  const Odbior<Nic> koniec(s.zycie);
  double zostalo = sekundy;
  // The steps add up to `sekundy`, because the last is cut short: with 0.010 s left, a frame of
  // 0.016 s hands on 0.010. Frames that still come after that do nothing. The callback refers to
  // locals of this coroutine, which live on while it waits below.
  NaKlatke klatki([&](double dt) {
    if (zostalo <= 0) return;
    krok(std::min(dt, zostalo));
    // Who waits goes on when this frame is over: it ends these.
    if ((zostalo -= dt) <= 0) QTimer::singleShot(0, [koniec] { koniec.daj({}); });
  });
  klatki.start();
  co_await koniec;
}

QCoro::Task<> Scenariusz::odsluchPrzez(int ms, std::string nazwa) {
  // The stage opens before playback starts and closes before it stops, so the cost of starting
  // counts and that of stopping doesn't.
  Plynnosc::wspolna().otworzEtap();
  m.odtwarzacz().graj();
  co_await s.czekaj(ms);
  Plynnosc::wspolna().zamknijEtap(nazwa);
  m.odtwarzacz().stop();
}

// Half a view each second.
QCoro::Task<> Scenariusz::przewijanie(double pps, bool zKadrem) {
  skala(pps);
  co_await s.czekaj(500);
  // Read after the new scale has had time to settle, then kept: four seconds at half a view each
  // move the picture by two views.
  const double kadr = m.widok.span();
  Plynnosc::wspolna().otworzEtap();
  co_await ruch(4, [this, kadr](double dt) { m.widok.pan(kadr / 2 * dt, Widok::Jak::od_razu); });
  Plynnosc::wspolna().zamknijEtap(fmt::format(
      "przewijanie przy {:g} px/s{}", pps, zKadrem ? fmt::format(" (kadr {:.0f} s)", kadr) : ""));
}

QCoro::Task<> Scenariusz::otwarcie() {
  co_await s.koniecKlatki();
  powiedz("OTWARTE po {:.0f} ms od kliknięcia · fragmentów {} · oś {:.0f} s",
          1000 * (teraz() - Plynnosc::otwierany), s.segments().size(), s.trwanie());
  // The fixed seed repeats the same 300 places in each run over an axis of the same length, so
  // timings can be compared.
  std::mt19937 generator(7);
  std::uniform_real_distribution<double> losowa(0, s.trwanie());
  std::vector<double> miejsca(300);
  for (double& x : miejsca) x = losowa(generator);
  double suma = 0;  // is used: the calls stay
  const double trwalo = czas([&] {
    for (const double x : miejsca) suma += s.segments().rawTime(x).value_or(0);
  });
  powiedz("indeks osi: rawTime ×300 {:.2f} ms{}", trwalo, std::isnan(suma) ? " ?" : "");
}

QCoro::Task<> Scenariusz::edycja() {
  naSrodek();
  // Twenty rounds when the switch is absent or doesn't hold a number.
  const int przebiegow =
      liczba_z_tekstu<int>(przelaczniki::scenariuszN.tekst().value_or("")).value_or(20);
  std::vector<double> usuniecia, cofniecia, ciecia, cofnieciaCiecia;
  int identycznych = 0, wykonanych = 0;
  for (; wykonanych < przebiegow && pod(); ++wykonanych) {
    m.wybor.selectClip(*pod());
    const ListaFragmentow przed = s.segments();
    usuniecia.push_back(czas([this] { m.edycja.killSelected(); }));
    co_await s.czekaj(300);
    // A round counts as identical only if the deletion took away exactly one fragment, say 10 down
    // to 9. Otherwise a deletion that did nothing would pass as perfectly undone.
    const bool oJeden = przed.size() == s.segments().size() + 1;
    cofniecia.push_back(czas([this] { m.historia.undo(); }));
    co_await s.czekaj(300);
    identycznych += oJeden && s.segments() == przed;
    // The middle of the fragment keeps the cut away from both its edges.
    s.glowicaNa(srodek(*pod()));
    bool przeciete = false;
    ciecia.push_back(czas([&] { przeciete = m.edycja.cutAtPlayhead(); }));
    co_await s.czekaj(300);
    // Without a cut there is nothing of this round to take back, and an undo would act on
    // something else.
    if (przeciete) cofnieciaCiecia.push_back(czas([this] { m.historia.undo(); }));
    co_await s.czekaj(300);
  }
  powiedz("edycja: ⌫+⌘Z wróciło do identycznego montażu {}/{}", identycznych, wykonanych);
  // An empty list gives 0 here, where kwantyl() would give NaN.
  const auto p = [](const std::vector<double>& czasy, double czesc) {
    return czasy.empty() ? 0 : kwantyl(czasy, czesc);
  };
  powiedz(
      "edycja: mediana ⌫ {:.1f} · ⌘Z {:.1f} · cięcie {:.1f} · ⌘Z cięcia {:.1f} ms (max "
      "{:.0f}/{:.0f}/{:.0f}/{:.0f})",
      p(usuniecia, 0.5), p(cofniecia, 0.5), p(ciecia, 0.5), p(cofnieciaCiecia, 0.5),
      p(usuniecia, 1), p(cofniecia, 1), p(ciecia, 1), p(cofnieciaCiecia, 1));
}

QCoro::Task<> Scenariusz::krotki() {
  for (const double pps : {0.5, 2.0, 40.0, 400.0}) co_await przewijanie(pps, false);
  skala(40);
  naSrodek();
  co_await s.czekaj(1000);
  Plynnosc::wspolna().otworzEtap();
  const Stoper start;
  m.odtwarzacz().graj();
  co_await s.czekaj(6000);
  Plynnosc::wspolna().zamknijEtap(
      fmt::format("odsłuch 40 px/s (start {:.0f} ms temu)", start.ms()));
}

QCoro::Task<> Scenariusz::pelny() {
  Plynnosc& plynnosc = Plynnosc::wspolna();
  // The scale at which the whole axis fills the view: 1200 px for 600 s make 2 px/s. Taking at
  // least one second avoids dividing by zero on an empty axis.
  const double calosc = m.widok.szerokoscWidoku() / std::max(s.trwanie(), 1.0);
  // Each frame multiplies by a power of the factor, and as ruch() hands out 4 s in total, the
  // product is the factor itself: for 16 the scale has doubled after 1 s and grown fourfold after
  // 2. `razy` is captured by value because this lambda returns before the movement ends. Closing
  // the stage is left to the caller.
  const auto zoom = [&](double razy) -> QCoro::Task<> {  // in 4 seconds
    plynnosc.otworzEtap();
    return ruch(4, [this, razy](double dt) {
      m.widok.zoom(std::pow(razy, dt / 4), m.widok.szerokoscWidoku() / 2, Widok::Jak::od_razu);
    });
  };
  // Ends at 400 px/s only if the whole axis is in view at the start, which scenariusz() sees to
  // before it calls this.
  co_await zoom(400 / calosc);
  plynnosc.zamknijEtap(fmt::format("zoom: całość ({:.4f} px/s) → 400 px/s", calosc));
  for (const double pps : {0.05, 0.15, 0.5, 1.0, 2.0, 40.0, 400.0}) co_await przewijanie(pps, true);
  // The last scroll above left the view at 400 px/s, so this factor leads back to the whole axis.
  co_await zoom(calosc / 400);
  plynnosc.zamknijEtap("zoom: 400 px/s → całość");

  skala(40);
  powiedz("przestawienie głowicy na środek: {:.1f} ms", czas([this] { naSrodek(); }));
  co_await s.czekaj(1000);
  plynnosc.otworzEtap();
  powiedz("play(): {:.1f} ms", czas([this] { m.odtwarzacz().graj(); }));
  co_await s.czekaj(5000);
  plynnosc.zamknijEtap("odsłuch z prowadzeniem kamery, 40 px/s");
  m.odtwarzacz().stop();

  skala(0.5);
  co_await s.czekaj(1000);
  co_await odsluchPrzez(5000, fmt::format("odsłuch przy {:.2f} px/s", m.widok.pps()));

  skala(40);
  co_await s.czekaj(500);
  plynnosc.otworzEtap();
  m.odtwarzacz().graj();
  co_await s.czekaj(1500);
  // Three fragments past the one under the playhead, so that the deletion falls ahead of what is
  // being played; skipped when the axis has no such fragment.
  if (const int k = pod().value_or(0) + 3; s.segments().ma(k)) {
    m.wybor.selectClip(k);
    powiedz("⌫ w trakcie odsłuchu (fragment {}): {:.1f} ms", k,
            czas([this, k] { m.edycja.killClip(k); }));
    co_await s.czekaj(2500);
    powiedz("⌘Z w trakcie odsłuchu: {:.1f} ms", czas([this] { m.historia.undo(); }));
    co_await s.czekaj(2500);
  }
  plynnosc.zamknijEtap("⌫ i ⌘Z w trakcie odsłuchu");
  m.odtwarzacz().stop();

  s.pokazCalosc();
  co_await s.czekaj(1000);
  co_await odsluchPrzez(5000, "odsłuch przy całej osi");

  skala(40);
  co_await s.czekaj(1500);
  const int k = pod().value_or(0);
  m.wybor.selectClip(k);
  plynnosc.otworzEtap();
  powiedz("⌫ fragmentu {}: {:.1f} ms", k, czas([this] { m.edycja.killSelected(); }));
  co_await s.czekaj(3000);
  plynnosc.zamknijEtap("animacja po ⌫");
  plynnosc.otworzEtap();
  powiedz("⌘Z: {:.1f} ms", czas([this] { m.historia.undo(); }));
  co_await s.czekaj(3000);
  plynnosc.zamknijEtap("animacja po ⌘Z");
  s.glowicaNa(srodek(pod().value_or(0)));
  co_await s.czekaj(500);
  plynnosc.otworzEtap();
  bool przeciete = false;
  const double ciecie = czas([&] { przeciete = m.edycja.cutAtPlayhead(); });
  powiedz("cięcie przy głowicy ({}): {:.1f} ms", przeciete ? "tak" : "nie", ciecie);
  co_await s.czekaj(1000);
  if (przeciete) {
    powiedz("⌘Z cięcia: {:.1f} ms", czas([this] { m.historia.undo(); }));
    co_await s.czekaj(1000);
  }
  plynnosc.zamknijEtap("cięcie i cofnięcie");
}

// The name is taken by value, as it is still compared after several waits.
QCoro::Task<> scenariusz(Stanowisko& s, std::string nazwa) {
  Scenariusz scenariusz(s);
  co_await scenariusz.otwarcie();
  co_await s.gotowyEdytor();
  if (nazwa == "edycja") {
    co_await scenariusz.edycja();
  } else {
    co_await s.czekaj(3000);
    linia(fmt::format("[scenariusz] po 3 s · viewport {:.0f} px", s.m.widok.szerokoscWidoku()));
    if (nazwa == "graj") {
      co_await scenariusz.graj();
    } else {
      s.pokazCalosc();
      co_await s.czekaj(1000);
      Plynnosc::wspolna().otworzEtap();
      co_await s.czekaj(4000);
      Plynnosc::wspolna().zamknijEtap("spoczynek, cała oś");
      // Any name other than the three compared here runs the full script.
      co_await (nazwa == "krotki" ? scenariusz.krotki() : scenariusz.pelny());
    }
    linia("[scenariusz] KONIEC");
  }
  QCoreApplication::exit();
}

}  // namespace muravel::interfejs
