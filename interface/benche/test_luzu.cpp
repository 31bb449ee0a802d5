/*
 * Rebuilds the edit with slack of 0, 100, 250 and again 0 ms a side and compares the results clip
 * by clip with the first one. ustaw() applies a value and waits for the rebuild, then porownaj()
 * counts clips that shrank, overlap or lie off the frames. Zero has to stay the last value in the
 * loop, because the final check compares whatever edit the loop leaves with the one from the
 * start.
 */
#include "interface/benche/test_edycji.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

class TestLuzu : TestEdycji {
 public:
  explicit TestLuzu(Stanowisko& s) : TestEdycji(s, "luz") {}

  QCoro::Task<> wszystko() {
    if (!co_await ustaw(0)) {
      r.sprawdz(false, "przebudowa na zero skończyła się w 30 s");
      co_return r.koniec();
    }
    // Held as a separate list, because s.segments() changes with the rebuilds and the comparisons
    // need the edit without slack.
    const ListaFragmentow bez = s.segments();
    const int stykow = bez.size() - 1;
    r.info("{}: {} fragmentów, {:.1f} s, styków modelu {}/{}", m.nagranie.projekt().info.nazwa,
           bez.size(), bez.editedDuration(), stykowModelu(), stykow);
    for (const double luz : {0.1, 0.25, 0.0}) {
      const Stoper stoper;
      const double ms = 1000 * luz;
      if (!co_await ustaw(luz)) {
        r.sprawdz(false, "przebudowa na {:.0f} ms skończyła się w 30 s", ms);
        continue;
      }
      porownaj(bez, luz, stoper.ms());
    }
    // The loop below covers only the clips that both lists have, so a difference in length is
    // counted first: 40 clips against 42 start at 2.
    int innych = std::abs(s.segments().size() - bez.size());
    for (int i = 0; i < std::min(bez.size(), s.segments().size()); ++i)
      innych += !(s.segments()[i] == bez[i]);
    r.sprawdz(innych == 0, "{}",
              innych
                  ? fmt::format("POWRÓT NA ZERO NIE WRACA: {} fragmentów innych niż przed", innych)
                  : "powrót na zero: montaż co do próbki taki sam");
    r.koniec();
  }

 private:
  QCoro::Task<bool> ustaw(double luz) {
    m.luz.ustawLuz(luz);
    m.luz.puscLuz();
    // The applied slack must equal the request exactly and no rebuild may be in progress; after 30
    // s the wait gives up with false.
    return s.czekajNa(
        [this, luz] { return m.montaz.stan().luzZastosowany == luz && !m.luz.postepLuzu(); }, 30);
  }

  int stykowModelu() const {
    int ile = 0;
    for (int i = 1; i < s.segments().size(); ++i) ile += m.kolory.pewnoscStyku(i).has_value();
    return ile;
  }

  // The edit with slack beside the one without.
  void porownaj(const ListaFragmentow& bez, double luz, double trwalo) {
    const double ms = 1000 * luz;
    int scisnietych = 0, pozaSiatka = 0;
    std::vector<ParaProbek> zajete;
    std::vector<double> ruszone;  // ms
    for (int i = 0; i < std::min(bez.size(), s.segments().size()); ++i) {
      const Seg &przed = bez[i], &po = s.segments()[i];
      if (przed.cisza || po.cisza) continue;
      // Slack may only widen a clip. With 1000 to 5000 before, 900 to 5200 is fine, while 1100 to
      // 5200 counts as squeezed.
      scisnietych += po.r0 > przed.r0 || po.r1 < przed.r1;
      for (const std::int64_t granica : {po.r0, po.r1})
        pozaSiatka += granica != m.nagranie.doKlatki(granica);
      // Samples gained at the start and at the end. Edges that stayed put or moved inwards are
      // left out, so they don't pull the median down.
      for (const std::int64_t oddane : {przed.r0 - po.r0, po.r1 - przed.r1})
        if (oddane > 0) ruszone.push_back(1000 * s.sekundy(oddane));
      zajete.push_back({po.r0, po.r1});
    }
    // The order on the axis needn't be the order in the recording. Once sorted by start, an
    // overlap shows up between neighbours; ranges that only touch don't count.
    std::ranges::sort(zajete, {}, &ParaProbek::pierwsza);
    int nalozen = 0;
    for (std::size_t i = 1; i < zajete.size(); ++i)
      nalozen += zajete[i].pierwsza < zajete[i - 1].druga;

    const int stykow = bez.size() - 1, modelu = stykowModelu();
    r.info(
        "luz {:.0f} ms/stronę (przebudowa {:.0f} ms) → {:+.2f} s materiału, styki modelu {}/{}, "
        "ściśnięć {}, nałożeń {}, poza siatką {}",
        ms, trwalo, s.trwanie() - bez.editedDuration(), modelu, stykow, scisnietych, nalozen,
        pozaSiatka);
    if (!ruszone.empty()) {
      // An edge is full if it gained the slack less about 20.8 ms: at 100 ms that means 79.2 ms or
      // more.
      const auto pelne =
          std::ranges::count_if(ruszone, [&](double ile) { return ile >= ms - 1000.0 / 48; });
      r.info(
          "  ruszonych granic {} · mediana {:.0f} ms · pełne {} ({:.0f}%) · przyciągniętych "
          "krócej {}",
          ruszone.size(), mediana(ruszone), pelne,
          100.0 * static_cast<double>(pelne) / static_cast<double>(ruszone.size()),
          std::ssize(ruszone) - pelne);
    }
    r.sprawdz(scisnietych == 0, "luz {:.0f} ms: nic nie ściśnięte", ms);
    r.sprawdz(nalozen == 0, "luz {:.0f} ms: nic się nie nakłada", ms);
    r.sprawdz(pozaSiatka == 0, "luz {:.0f} ms: wszystko na klatkach", ms);
    // One join in each full twenty may go unrecognised: of 100 joins 95 are enough, but with fewer
    // than 20 none may be missing.
    r.sprawdz(modelu >= stykow - stykow / 20, "luz {:.0f} ms: styki modelu rozpoznane ({})", ms,
              modelu);
  }
};

}  // namespace

QCoro::Task<> testLuzu(Stanowisko& s) {
  TestLuzu test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
