/*
 * Inserts a pause at the middle of the edit and checks that playback goes through it as time to be
 * played, not as a gap to skip. The insertion stores the pause's bounds in start_ and koniec_,
 * which the later steps measure against, so they run only when it succeeded. The pause is first
 * crossed while playing, then entered and left with playback stopped, and at last played from its
 * middle. For media without a picture, the picture checks fall back on where the playhead is.
 */
#include "interface/benche/test_odsluchu.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

class TestCiszy : TestOdsluchu {
 public:
  explicit TestCiszy(Stanowisko& s) : TestOdsluchu(s, "cisza odsłuchu") {}

  QCoro::Task<> wszystko() {
    if (!maMaterial() || s.segments().size() < 4) {
      r.info("materiał niedostępny albo za mało fragmentów");
      co_return r.koniec();
    }
    if (!co_await wczytany()) co_return;
    if (co_await wstaw()) {
      co_await przezCisze();
      co_await naStopie();
      stop();
    }
    r.koniec();
  }

 private:
  bool wCiszy() const { return m.glowica.glowicaWCiszy(); }

  // Whether the picture is painted black, and whether it has to be because it is a black one.
  static bool czarne(const QImage& obraz) {
    // Samples a 7 by 7 grid between 20% and 80% of each side, so the borders don't count. A grey
    // of 8 out of 255 still passes as black.
    for (int i = 2; i <= 8; ++i)
      for (int j = 2; j <= 8; ++j)
        if (qGray(obraz.pixel(obraz.width() * i / 10, obraz.height() * j / 10)) > 8) return false;
    return true;
  }
  bool czarnyKadr() const {
    if (!m.nagranie.media().maObraz) return wCiszy();
    return czarne(znajdz<Well>(s.edytor.studnia())->grab().toImage());
  }
  bool widacObraz() const {
    if (!m.nagranie.media().maObraz) return !wCiszy();
    // A black frame counts as a picture only when the server's own image is black too; otherwise
    // the black is that of the pause.
    return !s.serwer.pusto(glowica()) && !s.serwer.obraz().isNull() &&
           (!czarnyKadr() || czarne(s.serwer.obraz()));
  }

  QCoro::Task<bool> wstaw() {
    s.zaznacz(s.segments().size() / 2, Strona::koniec);
    if (!m.edycja.wstawCisze()) co_return r.sprawdz(false, "udało się wstawić ciszę");
    co_await s.czekaj(600);
    const auto cisza = std::ranges::find(s.segments(), true, &Seg::cisza);
    if (cisza == s.segments().end()) co_return r.sprawdz(false, "pauza jest na osi");
    const int i = static_cast<int>(cisza - s.segments().begin());
    start_ = s.segments().startKlipu(i);
    // The pause ends where the following piece starts.
    koniec_ = s.segments().startKlipu(i + 1);
    r.info("pauza 2 s od {:.2f} s osi ({} fragmentów)", start_, s.segments().size());
    if (s.odtwarzanie.silnik())
      r.info("silnik: cisza gra z osi silnika (zera), bez EDL");
    else
      co_await wLiscie();
    co_return true;
  }

  QCoro::Task<> wLiscie() {
    const auto calaOs = [this] {
      // The list counts as caught up once its length is within 0.1 s of the edit's.
      return std::abs(s.odtwarzanie.dlugoscListy() - s.trwanie()) < 0.1;
    };
    const bool jest = co_await s.czekajNa(calaOs, 20);
    r.sprawdz(jest, "cisza jest w EDL, a EDL ma długość osi ({:.2f} s wobec {:.2f} s)",
              s.odtwarzanie.dlugoscListy(), s.trwanie());
  }

  QCoro::Task<> przezCisze() {
    // Starts half a second early, so that playback has to cross the pause's beginning by itself.
    s.glowicaNa(start_ - 0.5);
    const double od = glowica();
    co_await s.czekaj(300);
    const Stoper stoper;
    graj();
    // The second condition ends the wait early when playback has jumped past the pause. The check
    // that follows tells the two outcomes apart.
    const bool weszla = co_await s.czekajNa(
        [this] { return (gra() && wCiszy()) || glowica() > koniec_; }, cierpliwosc, 10);
    if (!r.sprawdz(weszla && gra() && wCiszy(), "odsłuch wszedł w ciszę zamiast ją przeskoczyć"))
      co_return;

    const double wejscie = glowica();
    co_await s.czekajNa([&] { return glowica() > wejscie + 0.5; }, cierpliwosc, 10);
    // Read right after the wait, while the playhead should still be inside the pause.
    const bool czarny = wCiszy() && czarnyKadr();
    r.sprawdz(glowica() > wejscie + 0.5, "głowica idzie przez ciszę ({:.2f} → {:.2f} s)", wejscie,
              glowica());
    r.sprawdz(czarny, "kadr jest czarny w czasie ciszy");
    const bool skonczona = co_await s.czekajNa([this] { return !wCiszy(); }, cierpliwosc, 10);
    // Since playing was asked for, without what lies around the pause: sound that was late catches
    // up.
    const double trwala = stoper.ms() / 1000 - (start_ - od) - (glowica() - koniec_);
    r.sprawdz(skonczona, "cisza skończyła się sama");
    // For a pause from 10 to 12 s, started at 9.5 and seen to end at 12.01 after 2.51 s: 2.51 -
    // 0.5 - 0.01 = 2.0 s.
    r.sprawdz(trwala > 1.2 && trwala < 3.5, "trwała około dwóch sekund ({:.2f} s)", trwala);
    co_await s.czekaj(500);
    r.sprawdz(gra() && glowica() > koniec_, "po ciszy materiał gra dalej");
    const double dalej = glowica();
    co_await s.czekaj(1500);
    r.sprawdz(glowica() > dalej && !wCiszy(), "nie wraca w tę samą ciszę ({:.2f} → {:.2f} s)",
              dalej, glowica());
    stop();
  }

  QCoro::Task<> naStopie() {
    // One second in is about the middle of the two-second pause, well away from both edges.
    s.glowicaNa(start_ + 1);
    r.sprawdz(co_await s.czekajNa([this] { return wCiszy() && czarnyKadr(); }, cierpliwosc),
              "zatrzymana głowica w ciszy też daje czerń");
    s.glowicaNa(start_ - 1);
    r.sprawdz(co_await s.czekajNa([this] { return widacObraz(); }, cierpliwosc),
              "poza ciszą kadr wraca");
    s.glowicaNa(start_ + 1);
    co_await s.czekaj(200);
    graj();
    // Passing 0.2 s beyond the starting point shows that the playhead moves while still in the
    // pause.
    co_await s.czekajNa([this] { return glowica() > start_ + 1.2; }, cierpliwosc);
    r.sprawdz(gra() && glowica() > start_ + 1.2, "spacja w środku ciszy rusza głowicę ({:.2f} s)",
              glowica());
    r.sprawdz(co_await s.czekajNa([this] { return glowica() > koniec_ && !wCiszy(); }, cierpliwosc),
              "po niej materiał gra dalej");
  }

  double start_ = 0, koniec_ = 0;  // of the pause, on the edit's timeline
};

}  // namespace

QCoro::Task<> testCiszy(Stanowisko& s) {
  // A local of this coroutine, so it outlives the suspensions of wszystko, which keeps using its
  // members.
  TestCiszy test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
