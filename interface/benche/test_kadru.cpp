/*
 * Checks that with playback stopped the shown picture follows the playhead: after jumps back and
 * forth, after a quick run of moves, and after a step to a cut. Each time dojechal polls until the
 * picture's place in the edit is within 0.1 s of the playhead.
 */
#include "interface/benche/test_odsluchu.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

class TestKadru : TestOdsluchu {
 public:
  explicit TestKadru(Stanowisko& s) : TestOdsluchu(s, "kadr za głowicą") {}

  QCoro::Task<> wszystko() {
    if (!maMaterial() || !m.nagranie.media().maObraz) {
      r.info("brak obrazu albo materiału");
      co_return r.koniec();
    }
    if (!co_await wczytany(60)) co_return;
    stop();
    const double trwanie = s.trwanie();
    for (const double cel : {0.5 * trwanie, 3.0, 0.9 * trwanie, 0.1 * trwanie}) {
      s.glowicaNa(cel);
      const bool jest = co_await dojechal();
      r.sprawdz(jest, "klik w {:.1f} s: kadr w {:.2f} s", glowica(), kadr());
    }
    for (int i = 0; i < 25; ++i) {
      // The moves follow each other every 30 ms without waiting for the picture; only the last
      // place, 48 s past the first, has to be reached.
      s.glowicaNa(0.2 * trwanie + 2 * i);
      co_await s.czekaj(30);
    }
    const Stoper stoper;
    const bool poPrzeciaganiu = co_await dojechal();
    r.sprawdz(poPrzeciaganiu,
              "po przeciąganiu kadr na ostatnim miejscu ({:.2f} s, kadr {:.2f} s, {:.0f} ms)",
              glowica(), kadr(), stoper.ms());
    m.wybor.step(Wybor::Kierunek::dalej);
    const bool poSkoku = co_await dojechal();
    r.sprawdz(poSkoku, "skok do cięcia: kadr przy głowicy ({:.2f} s, kadr {:.2f} s)", glowica(),
              kadr());
    r.sprawdz(!gra(), "odsłuch dalej stoi");
    r.koniec();
  }

 private:
  // Where in the edit the shown picture belongs.
  double kadr() const { return glowica() + s.serwer.rozjazd(glowica()).value_or(0); }
  // An unknown offset makes kadr() equal to glowica(), so the distance alone would pass; the
  // second condition rejects that.
  QCoro::Task<bool> dojechal() {
    const auto naMiejscu = [this] {  // unknown is right only where no picture belongs
      return std::abs(kadr() - glowica()) < 0.1 &&
             (s.serwer.rozjazd(glowica()) || m.kamery.czernKamer());
    };
    return s.czekajNa(naMiejscu, cierpliwosc);
  }
};

}  // namespace

QCoro::Task<> testKadru(Stanowisko& s) {
  TestKadru test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
