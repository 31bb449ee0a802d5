/*
 * Plays the film while scrolling, mixing and editing it, and reports what that does to sound,
 * playhead and picture. graj() leads: it starts playback and goes through the parts in order,
 * leaving out scrolling, mixer and FastCut when there is no engine. The parts share one playback
 * and one playhead, so each must leave them fit for the next. Measuring is done by polling: a
 * helper sleeps for a few milliseconds, reads the playhead, the tempo or the picture's distance,
 * and sums up what it saw when its time is over.
 */
#include "interface/benche/przelaczniki.h"
#include "interface/benche/scenariusz.h"
#include "interface/bridge/wywolania.h"
#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {
namespace {

std::string stalCzyGral(bool stal) { return stal ? "STAŁ" : "grał"; }

}  // namespace

// --- Measurements

std::string Scenariusz::rozjazdTeraz() const {
  // A distance of -0.04 s prints as "40". The cap also turns an infinite distance into 9999, which
  // keeps the figure printable.
  const auto rozjazd = s.serwer.rozjazd(glowica());
  return rozjazd ? fmt::format("{:.0f}", std::min(1000 * std::abs(*rozjazd), 9999.0)) : "-";
}

QCoro::Task<std::string> Scenariusz::rozjazd(int ms) {
  // Polls about every 40 ms, so 8000 ms yield some 200 samples at most. Moments without a picture
  // are skipped. Infinite distances, which mean a picture from another file, are counted apart,
  // since a single one would make the maximum infinite.
  std::vector<double> probki;
  int innyPlik = 0;
  for (const Stoper stoper; stoper.ms() < ms;) {
    co_await s.czekaj(40);
    const auto teraz = s.serwer.rozjazd(glowica());
    if (!teraz) continue;
    if (std::isinf(*teraz))
      ++innyPlik;
    else
      probki.push_back(1000 * std::abs(*teraz));
  }
  if (probki.size() < 2) co_return "brak próbek";
  co_return fmt::format(
      "rozjazd obrazu p50 {:.0f} · p90 {:.0f} · max {:.0f} ms, inny plik {}×, próbek {}",
      mediana(probki), kwantyl(probki, 0.9), kwantyl(probki, 1), innyPlik, probki.size());
}

QCoro::Task<Scenariusz::Sledzenie> Scenariusz::sledz(int ms, int co, std::function<bool()> koniec) {
  Sledzenie wynik;
  // Steps back are measured from the furthest point reached, not from the previous sample: 10.00,
  // 10.20, 10.05, 10.10 s give 150 ms.
  double najdalej = glowica();
  // The end condition is optional and is asked before each wait, so one that already holds returns
  // a result without samples.
  for (const Stoper stoper; stoper.ms() < ms && !(koniec && koniec());) {
    co_await s.czekaj(co);
    // Once playback has been seen standing, the flag stays set even if it starts again.
    wynik.stal |= !gra();
    wynik.cofniecie = std::max(wynik.cofniecie, 1000 * (najdalej - glowica()));
    najdalej = std::max(najdalej, glowica());
  }
  co_return wynik;
}

QCoro::Task<> Scenariusz::edycjaWTrakcie(std::string nazwa, std::function<void()> co) {
  const double przed = glowica();
  // Has to be read before the edit, as the wait below recognises the new list by its differing
  // from this one.
  const std::uint64_t lista = s.odtwarzanie.lista();
  co();
  // With the engine no change of list is awaited: the playhead is watched for 600 ms, then the
  // picture for another 1500.
  if (s.odtwarzanie.silnik()) {
    const Sledzenie wynik = co_await sledz(600, 5);
    const double po = glowica();
    const std::string obraz = co_await rozjazd(1500);
    powiedz(
        "{} (silnik): odsłuch {} · głowica {:.2f} → {:.2f} s w 600 ms · cofnięcie {:.0f} ms · {}",
        nazwa, stalCzyGral(wynik.stal), przed, po, wynik.cofniecie, obraz);
    co_return;
  }
  const Stoper podmiana;
  // Without the engine the edit is heard once a new list is in place. Zero doesn't count as one,
  // so the wait goes on through it, for 12 s at the longest.
  const Sledzenie wynik = co_await sledz(
      12000, 5, [&] { return s.odtwarzanie.lista() != 0 && s.odtwarzanie.lista() != lista; });
  // Taken at the moment of the swap: 400 ms later the playhead must have passed this point for the
  // new list to be reported as playing.
  const double trwala = podmiana.ms(), od = glowica();
  co_await s.czekaj(400);
  powiedz(
      "{}: podmiana po {:.0f} ms · odsłuch {} · nowy {} · głowica {:.2f} → {:.2f} s · cofnięcie "
      "głowicy {:.0f} ms",
      nazwa, trwala, stalCzyGral(wynik.stal), gra() && glowica() > od ? "gra" : "STOI", przed,
      glowica(), wynik.cofniecie);
  co_await s.czekaj(1500);
}

QCoro::Task<std::string> Scenariusz::zmianaMiksu(std::string nazwa, std::function<void()> co) {
  const double przed = glowica();
  const Stoper stoper;
  co();
  const Sledzenie wynik = co_await sledz(700, 10);
  // Seconds of axis over seconds of clock: 0.7 s of axis in 700 ms is 1.00×. A pause caused by the
  // change pulls it below that.
  co_return fmt::format("{}: odsłuch {}, oś {:.2f}× czasu", nazwa, stalCzyGral(wynik.stal),
                        (glowica() - przed) / stoper.ms() * 1000);
}

std::string Scenariusz::stanFilmow() const {
  return fmt::format("{}, rozjazd {} ms", s.serwer.czeka() ? "czeka na kadr" : "kadr gotowy",
                     rozjazdTeraz());
}

// --- The script

QCoro::Task<> Scenariusz::graj() {
  const bool silnik = s.odtwarzanie.silnik(), pula = przelaczniki::stanPuli.wlaczona();
  skala(40);
  // A film longer than 120 s starts from its middle and so has at least a minute left to play; a
  // shorter one needs all it has and starts from 0.
  s.glowicaNa(s.trwanie() > 120 ? s.trwanie() / 2 : 0);
  co_await s.czekaj(1000);
  // etap() closes a stage before it opens another, so the first must be opened here, under the
  // same switch.
  if (przelaczniki::etapy.wlaczona()) Plynnosc::wspolna().otworzEtap();
  m.odtwarzacz().graj();
  co_await s.czekaj(2000);
  if (silnik) {
    if (pula) {
      co_await s.czekaj(2500);
      powiedz("pula po 2.5 s: {}", stanFilmow());
    }
    const double od = glowica();
    const Stoper stoper;
    const std::string obraz = co_await rozjazd(8000);
    powiedz("granie 8 s: {} · oś {:.2f}× czasu · niedobór dźwięku {} ramek", obraz,
            (glowica() - od) / stoper.ms() * 1000, rdzen::silnikNiedobor());
    etap("granie (8 s + start)");
    co_await przewijanieWTrakcie();
    if (pula) powiedz("pula po przewijaniu: {}", stanFilmow());
    etap("przewijanie w trakcie grania");
    // mikser() takes the first two tracks without asking whether they exist.
    if (s.m.sciezki.wszystkie().size() >= 2) {
      co_await mikser();
      etap("mikser");
    }
    co_await fastCut();
    co_await fastCutPrzezFragment();
    // Both FastCut parts leave it switched on; the edits that follow are measured at ordinary
    // tempo.
    m.odtwarzacz().ustawFastCut(false);
    co_await s.czekaj(500);
    etap("FastCut");
  }
  co_await edycjeWTrakcie();
  co_await usuniecieStojac();
}

QCoro::Task<> Scenariusz::przewijanieWTrakcie() {
  std::mt19937 generator(3);
  std::uniform_real_distribution<double> losowa(0, 1);
  int cofniec = 0;
  double najwieksze = 0;
  std::vector<std::string> rozjazdy;
  for (int i = 0; i < 6; ++i) {
    // Lands between 10% and 90% of the axis, away from both ends. The fixed seed repeats the same
    // six places for a given length.
    s.glowicaNa(s.trwanie() * (0.1 + 0.8 * losowa(generator)));
    // Starts after the jump, so a jump to the left isn't itself taken for a step back.
    const Sledzenie wynik = co_await sledz(400, 4);
    // Up to 5 ms is tolerated and not counted.
    cofniec += wynik.cofniecie > 5;
    najwieksze = std::max(najwieksze, wynik.cofniecie);
    co_await s.czekaj(500);
    rozjazdy.push_back(rozjazdTeraz());
  }
  // Imitates dragging: 25 places 0.7 s apart, 30 ms each, cover 16.8 s of axis in about 0.75 s.
  for (int j = 0; j < 25; ++j) {
    s.glowicaNa(0.3 * s.trwanie() + 0.7 * j);
    co_await s.czekaj(30);
  }
  const Sledzenie poPrzeciaganiu = co_await sledz(400, 4);
  co_await s.czekaj(600);
  powiedz(
      "przewijanie w trakcie grania: cofnięć głowicy {}/6 (największe {:.0f} ms), rozjazd obrazu "
      "0.9 s po skoku {} ms; po przeciąganiu: cofnięcie {:.0f} ms, rozjazd {} ms",
      cofniec, najwieksze, fmt::join(rozjazdy, " / "), poPrzeciaganiu.cofniecie, rozjazdTeraz());
}

QCoro::Task<> Scenariusz::mikser() {
  // Changes pile up on purpose of order: track 2 is already alone when its volume drops. At the
  // end both toggles are called a second time, which brings mute and solo back to where they
  // stood.
  Sciezki& sciezki = m.sciezki;
  const std::int32_t pierwsza = sciezki.wszystkie()[0].trackID,
                     druga = sciezki.wszystkie()[1].trackID;
  const std::string wyciszenie =
      co_await zmianaMiksu("wycisz ścieżkę 1", [&] { sciezki.przelaczMute(pierwsza); });
  powiedz("mikser: {}", wyciszenie);
  const std::string solo =
      co_await zmianaMiksu("solo ścieżki 2", [&] { sciezki.przelaczSolo(druga); });
  powiedz("mikser: {}", solo);
  const std::string glosnosc =
      co_await zmianaMiksu("głośność ścieżki 2 na 0.5", [&] { sciezki.ustawGlosnosc(druga, 0.5); });
  powiedz("mikser: {}", glosnosc);
  sciezki.przelaczSolo(druga);
  sciezki.przelaczMute(pierwsza);
  sciezki.ustawGlosnosc(druga, 1);
  co_await s.czekaj(300);
}

// Slow at cuts, fast between them: counted wherever it isn't so.
QCoro::Task<> Scenariusz::fastCut() {
  m.odtwarzacz().ustawFastCut(true);
  double najszybciej = 1;
  int przedCieciem = 0, zaSzybko = 0, wSrodku = 0, zaWolno = 0;
  // Samples the tempo on its own timer while rozjazd() below watches the picture. It writes to
  // locals of this coroutine and is stopped before they are reported.
  Minutnik probki([&] {
    const double tempo = m.odtwarzacz().tempo();
    najszybciej = std::max(najszybciej, tempo);
    const auto i = pod();
    if (!i) return;
    const double dlugosc = s.segments().dlugoscKlipu(*i);
    const double p = glowica() - s.segments().startKlipu(*i), zostalo = dlugosc - p;
    // In a 5 s fragment the last 0.9 s must be slow, and the stretch from 1.13 to 3.05 s must be
    // fast. What lies between is the change of tempo and counts for neither; short fragments are
    // left out, as they have no room for it.
    if (dlugosc > 2 && zostalo < 0.9) {
      ++przedCieciem;
      zaSzybko += tempo > 1.05;
    } else if (dlugosc > 4 && p > 1.13 && zostalo > 1.95) {
      ++wSrodku;
      zaWolno += tempo < 1.9;
    }
  });
  probki.co(std::chrono::milliseconds(50));
  const double od = glowica();
  const Stoper stoper;
  const std::string obraz = co_await rozjazd(8000);
  probki.stop();
  powiedz(
      "FastCut 8 s: {} · oś {:.2f}× czasu · tempo do {:.2f}× · obwiednia: przed cięciem za szybko "
      "{}/{}, w środku za wolno {}/{}",
      obraz, (glowica() - od) / stoper.ms() * 1000, najszybciej, zaSzybko, przedCieciem, zaWolno,
      wSrodku);
}

QCoro::Task<> Scenariusz::fastCutPrzezFragment() {
  const ListaFragmentow& segments = s.segments();
  const int ile = segments.size();
  std::optional<int> fragment;
  // Looks from the fragment under the playhead onwards and wraps round: of 20 fragments, starting
  // at 18, it tries 18, 19, 0, 1. The first with material and 6 to 20 s long is taken; if there is
  // none, nothing is reported.
  for (int k = 0; k < ile && !fragment; ++k) {
    const int i = (pod().value_or(0) + k) % ile;
    if (s.material(i) && segments.dlugoscKlipu(i) >= 6 && segments.dlugoscKlipu(i) <= 20)
      fragment = i;
  }
  if (!fragment) co_return;
  const double dlugosc = segments.dlugoscKlipu(*fragment);
  const double start = segments.startKlipu(*fragment);
  s.glowicaNa(start + 0.02);
  if (!gra()) m.odtwarzacz().graj();

  struct Probka {
    double t, tempo;
  };
  std::vector<Probka> probki;
  // Allows for an average tempo of 1.4 and 2.5 s to spare: 14 s of fragment get 12.5 s of clock.
  // Passing the end by 0.3 s finishes sooner.
  for (const Stoper stoper; stoper.ms() < dlugosc / 1.4 * 1000 + 2500;) {
    co_await s.czekaj(25);
    const double t = glowica() - start;
    if (pod() == fragment) probki.push_back({t, m.odtwarzacz().tempo()});
    if (t > dlugosc + 0.3) break;
  }
  if (probki.empty()) co_return;
  // fmax ignores a NaN operand, so the first sample in the range replaces the initial value, and a
  // range without samples stays NaN.
  const auto najszybciej = [&](double od, double to) {
    double wynik = std::numeric_limits<double>::quiet_NaN();
    for (const Probka& p : probki)
      if (p.t >= od && p.t < to) wynik = std::fmax(wynik, p.tempo);
    return wynik;
  };
  const auto szczyt = std::ranges::max_element(probki, {}, &Probka::tempo);
  // The longest distance to the cut at which the tempo, past its peak, was below 1.9: in a 10 s
  // fragment, slow samples at 8.5 and 9.2 s give 1.5. It stays 0 if the tempo doesn't fall.
  double ponizej = 0;
  for (auto p = szczyt + 1; p < probki.end(); ++p)
    if (p->tempo < 1.9) ponizej = std::max(ponizej, dlugosc - p->t);
  const double naStarcie = najszybciej(0, 0.15), naKoncu = najszybciej(dlugosc - 0.8, dlugosc);
  // Comparisons with NaN are false, so a start or an end without samples fails the check.
  const bool dobrze = naKoncu <= 1.05 && naStarcie <= 1.05 && szczyt->tempo >= 1.9;
  powiedz(
      "FastCut przez fragment {:.2f} s: na starcie {:.2f}×, szczyt {:.2f}× w {:.0f}% fragmentu, "
      "poniżej 1.9× od {:.2f} s przed cięciem, ostatnie 0.8 s do {:.2f}× ({} próbek) {}",
      dlugosc, naStarcie, szczyt->tempo, 100 * szczyt->t / dlugosc, ponizej, naKoncu, probki.size(),
      dobrze ? "OK" : "PADŁO");
}

QCoro::Task<> Scenariusz::edycjeWTrakcie() {
  Plynnosc::wspolna().otworzEtap();
  // The edits below take several seconds each, undos included, so playback is moved back to a
  // tenth of the axis when it has stopped or has under 15 s left.
  if (s.odtwarzanie.silnik() && (!gra() || s.trwanie() - glowica() < 15)) {
    s.glowicaNa(0.1 * s.trwanie());
    if (!gra()) m.odtwarzacz().graj();
    co_await s.czekaj(1000);
  }
  const auto undo = [this] { m.historia.undo(); };
  bool przeciete = false;
  co_await edycjaWTrakcie("cięcie przy głowicy", [&] { przeciete = m.edycja.cutAtPlayhead(); });
  // Undone only if something was cut. The edits below start from the montage as it was before.
  if (przeciete) co_await edycjaWTrakcie("⌘Z cięcia", undo);
  const int przed = pod().value_or(0) + 3;
  if (s.segments().ma(przed)) {
    co_await edycjaWTrakcie(fmt::format("⌫ fragmentu {} (przed głowicą)", przed), [&] {
      m.wybor.ustawWielo({przed});
      m.edycja.killSelected();
    });
    co_await edycjaWTrakcie("⌘Z", undo);
  }
  // Asked anew, because the playhead has moved on during the earlier measurements.
  const int k = pod().value_or(0);
  co_await edycjaWTrakcie(fmt::format("⌫ fragmentu pod głowicą ({})", k), [&] {
    m.wybor.selectClip(k, Strona::poczatek);
    m.edycja.killSelected();
  });
  co_await edycjaWTrakcie("⌘Z", undo);
  Plynnosc::wspolna().zamknijEtap("edycje w trakcie odsłuchu");
  m.odtwarzacz().stop();
}

QCoro::Task<> Scenariusz::usuniecieStojac() {
  const int k = pod().value_or(0) + 2;
  if (!s.segments().ma(k)) co_return;
  // Read before the deletion, to tell the new list from the old.
  const std::uint64_t lista = s.odtwarzanie.lista();
  const Stoper stoper;
  usun(k);
  if (s.odtwarzanie.silnik()) {
    // No picture yet means not in place, just as one too far off does.
    const auto naMiejscu = [this] {
      const auto rozjazd = s.serwer.rozjazd(glowica());
      return rozjazd && std::abs(*rozjazd) < 0.05;  // a picture lasts nearly so long
    };
    co_await s.czekajNa(naMiejscu, 3, 10);
    powiedz("⌫ stojąc (silnik): kadr na głowicy po {:.0f} ms (rozjazd {} ms)", stoper.ms(),
            rozjazdTeraz());
  } else {
    co_await s.czekajNa(
        [&] { return s.odtwarzanie.lista() != 0 && s.odtwarzanie.lista() != lista; }, 12, 10);
    powiedz("⌫ stojąc: podmiana po {:.0f} ms (z odczekaniem 300 ms)", stoper.ms());
  }
  m.historia.undo();
  co_await s.czekaj(1500);
}

}  // namespace muravel::interfejs
