/*
 * Plays the last 1.5 s of the edit and checks that playback stops by itself with the playhead
 * exactly on the end, then starts it again and checks that it runs from the beginning. The entry
 * function awaits one coroutine, which puts its verdicts into the report inherited from
 * TestOdsluchu. The second half builds on the first, since the restart needs a playhead that
 * stands on the end.
 */
#include "interface/benche/test_odsluchu.h"
#include "interface/benche/testy.h"
#include "interface/edytor/transport.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

class TestKonca : TestOdsluchu {
 public:
  explicit TestKonca(Stanowisko& s) : TestOdsluchu(s, "koniec odsłuchu") {}

  QCoro::Task<> wszystko() {
    if (!maMaterial()) {
      r.info("materiał niedostępny");
      co_return r.koniec();
    }
    if (!co_await wczytany()) co_return;
    const double trwanie = s.trwanie();
    co_await s.czekaj(500);
    // An edit shorter than 1.5 s is played from 0, as the position may not go negative.
    s.glowicaNa(std::max(trwanie - 1.5, 0.0));
    co_await s.czekaj(300);
    graj();
    r.sprawdz(co_await s.czekajNa([this] { return !gra(); }, cierpliwosc),
              "odsłuch sam stanął na końcu");
    co_await s.czekaj(300);
    r.sprawdz(std::abs(glowica() - trwanie) < 1e-6,
              "głowica dokładnie na końcu osi ({:.3f} wobec {:.3f} s)", glowica(), trwanie);
    r.sprawdz(m.glowica.naKoncu() && przyciskOdPoczatku(), "przycisk mówi „od początku\"");

    const Stoper stoper;
    graj();
    co_await s.czekaj(800);
    // On a busy machine 800 ms may not be enough, so the playhead gets up to 60 s more to pass 0.2
    // s.
    co_await s.czekajNa([this] { return glowica() > 0.2; }, cierpliwosc);
    const double dotad = glowica();
    // The upper bound is the time since the restart plus 0.2 s: after 0.9 s a playhead at 0.8 s
    // passes, one still near the end of a long edit doesn't.
    r.sprawdz(gra() && dotad > 0.2 && dotad < stoper.ms() / 1000 + 0.2,
              "spacja gra od początku ({:.2f} s)", dotad);
    r.sprawdz(!m.glowica.naKoncu() && !przyciskOdPoczatku(),
              "w trakcie grania przycisk znów jest pauzą");
    stop();
    r.koniec();
  }

 private:
  bool przyciskOdPoczatku() const {
    const QString od = T("play from the start (Space)");
    return std::ranges::any_of(znajdz<Transport>(s.edytor)->findChildren<QWidget*>(),
                               [&](QWidget* widzet) {
                                 const auto* const przycisk = dynamic_cast<MurvButton*>(widzet);
                                 // Children that aren't a MurvButton give null here and are passed
                                 // over.
                                 return przycisk && przycisk->opis().dymek == od;
                               });
  }
};

}  // namespace

QCoro::Task<> testKonca(Stanowisko& s) {
  TestKonca test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
