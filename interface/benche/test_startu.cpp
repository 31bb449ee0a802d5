// How soon playing begins.
#include "interface/benche/przelaczniki.h"
#include "interface/benche/test_odsluchu.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

// Measures the time from a command until the playhead moves, in three cases: a start from 0, a
// start at 97% of the edit, and a jump to the middle during playback. A short play that isn't
// timed goes first. mierz() then repeats each case five times and returns medians.
class TestStartu : TestOdsluchu {
 public:
  explicit TestStartu(Stanowisko& s) : TestOdsluchu(s, "odsluch") {}

  QCoro::Task<> wszystko() {
    if (!maMaterial()) {
      r.info("materiał niedostępny, nie ma czego grać");
      co_return r.koniec();
    }
    // Comes before the wait for the player, because the pauses change the edit that is going to be
    // played.
    wstawCisze();
    if (!co_await wczytany()) co_return;
    co_await s.czekaj(3000);
    r.info("{} · {:.0f} s · {} fragmentów", m.nagranie.projekt().info.nazwa, s.trwanie(),
           s.segments().size());
    graj();
    co_await s.czekaj(400);
    stop();
    co_await s.czekaj(300);

    // Returns the place read back from the playhead, not x, so that mierz() compares with where it
    // really stands.
    const auto od = [this](double x) {
      s.glowicaNa(x);
      return glowica();
    };
    const Wynik zero = co_await mierz([&] { return od(0); }, [this] { graj(); });
    const Wynik koncowka =
        co_await mierz([&] { return od(0.97 * s.trwanie()); }, [this] { graj(); });
    const double srodek = od(s.trwanie() / 2);
    // Here the preparation already starts playback from 0, and the timed action is the jump alone.
    const Wynik przeskok = co_await mierz(
        [&] {
          od(0);
          graj();
          return srodek;
        },
        [&] { s.glowicaNa(srodek); });
    r.info("start od zera        : play() wraca po {} ms, pozycja rusza po {} ms", ms(zero.powrot),
           ms(zero.ruch));
    r.info("start z końcówki     : play() wraca po {} ms, pozycja rusza po {} ms",
           ms(koncowka.powrot), ms(koncowka.ruch));
    r.info("przeskok w trakcie   : pozycja rusza po {} ms", ms(przeskok.ruch));
    r.info("okres zdarzeń pozycji (mediana): {} ms — to rozdzielczość pomiaru",
           ms(mediana(odstepy_)));
    // NaN carries through the sum, so one test finds a failure in any of the three cases.
    r.sprawdz(!std::isnan(zero.ruch + koncowka.ruch + przeskok.ruch),
              "odsłuch ruszył we wszystkich trzech próbach");
    r.info(
        "(budżet klatki 60 Hz to 16.7 ms — tyle wolno zająć główny wątek, żeby nic nie drgnęło)");
    r.koniec();
  }

 private:
  struct Wynik {
    double powrot, ruch;  // ms; NaN: it never moved
  };

  void wstawCisze() {
    const double ile = przelaczniki::odsluchCisze.liczba().value_or(0);
    // Written as a negation so that NaN leaves here too.
    if (!(ile > 0)) return;
    // 100 clips and 10 pauses give a step of 10. If more pauses than clips are asked for, the step
    // stays at 1.
    const int krok = std::max(static_cast<int>(s.segments().size() / ile), 1);
    // The extra 1 makes up for the pause just inserted, which shifts later clips: with a step of
    // 10 the indices are 10, 21, 32.
    for (int i = krok; i + 1 < s.segments().size(); i += krok + 1) {
      s.zaznacz(i, Strona::koniec);
      m.edycja.wstawCisze();
    }
    r.info("wstawionych pauz: {}, fragmentów razem: {}",
           std::ranges::count(s.segments(), true, &Seg::cisza), s.segments().size());
  }

  // `przygotuj` tells from which edited time on it will move.
  QCoro::Task<Wynik> mierz(std::function<double()> przygotuj, std::function<void()> rusz) {
    std::vector<double> powroty, ruchy;
    for (int i = 0; i < 5; ++i) {
      const double cel = przygotuj();
      co_await s.czekaj(400);
      const Stoper stoper;
      // From infinity, the first reading within range can't count as movement and only becomes the
      // base; the first later reading above its predecessor stops the clock.
      double poprzednia = std::numeric_limits<double>::infinity(), ostatnia = glowica(), kiedy = 0;
      std::optional<double> ruch;
      // Declared after the variables that the callback refers to, so it is destroyed before them
      // at the end of the round.
      Zycie sluchacz;
      m.zmiany().sluchaj(sluchacz, [&] {
        if (std::exchange(ostatnia, glowica()) == glowica()) return;  // something else changed
        if (kiedy > 0) odstepy_.push_back(stoper.ms() - kiedy);
        kiedy = stoper.ms();
        // Keeps out places from before the command: in a jump from 0 to 300 s, a reading of 0.4 s
        // is ignored.
        if (!gra() || glowica() < cel - 0.002 || glowica() > cel + 2) return;
        if (!ruch && glowica() > poprzednia) ruch = stoper.ms();
        poprzednia = glowica();
      });
      rusz();
      powroty.push_back(stoper.ms());
      // A round without movement in time adds no value, so the median comes from the rounds that
      // did move.
      if (co_await s.czekajNa([&] { return ruch.has_value(); }, 5, 5)) ruchy.push_back(*ruch);
      stop();
    }
    co_return Wynik{mediana(powroty), mediana(ruchy)};
  }

  std::vector<double> odstepy_;  // ms between two places of the playhead
};

}  // namespace

QCoro::Task<> testOdsluchu(Stanowisko& s) {
  TestStartu test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
