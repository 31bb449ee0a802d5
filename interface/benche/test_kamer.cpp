/*
 * Checks that choosing, switching off, soloing and deleting by camera changes which one lies under
 * the playhead, and that undoing or toggling back restores it. The playhead first goes to a piece
 * the second camera covers. Each step is meant to end with the plan as it was, because the next
 * one compares against the same starting camera. Cameras count from 0 in the code and from 1 in
 * the messages.
 */
#include "interface/benche/test_odsluchu.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

class TestKamer : TestOdsluchu {
 public:
  explicit TestKamer(Stanowisko& s) : TestOdsluchu(s, "kamery"), k(s.m.kamery) {}

  QCoro::Task<> wszystko() {
    co_await przypadki();
    r.koniec();
  }

 private:
  std::optional<int> pod() const { return k.kameraPodGlowica(); }
  int numer() const { return pod() ? *pod() + 1 : -1; }
  std::size_t ujec() const { return k.planPokazany().size(); }

  // A piece whose middle the second camera has seen.
  std::optional<int> wZasieguDrugiej() const {
    // The second entry is read without a check, so przypadki asks for maMulticam before calling
    // this.
    const KameraInfo& druga = k.listaKamer()[1];
    // A camera without a known length counts as endless. The range below is narrowed by 1 s at
    // either end, so an offset of 5 and an end at 65 admit middles between 6 and 64.
    const double koniec = druga.trwanie > 0 ? druga.off + druga.s * druga.trwanie
                                            : std::numeric_limits<double>::infinity();
    for (int i = 0; i < s.segments().size(); ++i) {
      const double srodek = s.sekundy((s.segments()[i].r0 + s.segments()[i].r1) / 2);
      if (s.material(i) && srodek > druga.off + 1 && srodek < koniec - 1) return i;
    }
    return std::nullopt;
  }

  QCoro::Task<> przypadki() {
    if (!k.maMulticam()) {
      r.sprawdz(false, "projekt ma multicam ({} kamer)", k.ile());
      co_return;
    }
    const auto fragment = wZasieguDrugiej();
    if (!fragment) {
      r.sprawdz(false, "jest fragment w zasięgu kamery 2");
      co_return;
    }
    // Half the length is the most wKlipie allows, and it is the very middle that wZasieguDrugiej
    // tested.
    s.glowicaNa(s.wKlipie(*fragment, s.segments().dlugoscKlipu(*fragment) / 2));
    co_await s.czekaj(100);
    const std::optional<int> bylo = pod();
    r.info("{} kamer, głowica {:.2f} s, pod nią kamera {}, plan {} ujęć", k.ile(), glowica(),
           bylo ? std::to_string(*bylo + 1) : "-", ujec());
    // Picks 1 when camera 0 is under the playhead and 0 otherwise, also when there is none.
    const int inna = bylo == 0 ? 1 : 0;
    wybor(bylo, inna);
    wyciszenie(bylo);
    solo(bylo, inna);
    if (bylo.value_or(-1) >= 0) klip(*bylo);
  }

  void wybor(std::optional<int> bylo, int inna) {
    const std::size_t przedtem = ujec();
    k.wybierzKamere(inna);
    r.sprawdz(pod() == inna, "klawisz {} na stopie: pod głowicą kamera {} (jest {})", inna + 1,
              inna + 1, numer());
    m.historia.undo();
    r.sprawdz(pod() == bylo && ujec() == przedtem, "Ctrl+Z wraca plan ({} ujęć, pod głowicą {})",
              ujec(), numer());
  }

  void wyciszenie(std::optional<int> bylo) {
    const auto wszystkie = [this] {
      // This toggles, so the first call blacks out everything provided no camera was off before,
      // and the second call brings the old state back.
      for (int i = 0; i < k.ile(); ++i) k.przelaczWylaczenieKamery(i);
    };
    wszystkie();
    r.sprawdz(k.czernKamer(), "M na wszystkich kamerach = czerń");
    wszystkie();
    r.sprawdz(!k.czernKamer() && pod() == bylo, "po zdjęciu M obraz wraca");
  }

  void solo(std::optional<int> bylo, int inna) {
    // A copy, so that the whole plan can be compared afterwards and not just the camera under the
    // playhead.
    const std::vector<UjecieDto> plan = k.planPokazany();
    k.przelaczSoloKamery(inna);
    r.sprawdz(pod() == inna, "S kamery {}: pod głowicą ona", inna + 1);
    k.przelaczSoloKamery(inna);
    r.sprawdz(pod() == bylo && k.planPokazany() == plan, "po zdjęciu S plan jak był");
  }

  // By the mouse on the camera's lane.
  void klip(int kamera) {
    const double pas = pasKamery(m, s.edytor.os().height());
    // Aims at the middle of the lane: with lanes 20 high, camera 1 is hit 30 below pasmo_linijki.
    const double y = pasmo_linijki + (kamera + 0.5) * pas;
    s.mysz(QEvent::MouseButtonPress, glowica(), y);
    s.mysz(QEvent::MouseButtonRelease, glowica(), y);
    r.sprawdz(m.wybor.obraz().size() == 1, "klik w pas kamery {} zaznacza klip obrazu", kamera + 1);
    k.usunKlipyObrazu();
    // The playhead must have some camera under it, and not the one whose clip was deleted.
    r.sprawdz(pod() && pod() != kamera, "⌫ oddaje klip następnej kamerze (pod głowicą {})",
              numer());
    m.historia.undo();
    r.sprawdz(pod() == kamera, "Ctrl+Z po ⌫ wraca kamerę {}", kamera + 1);
    k.zgasZaznaczenieObrazu();
  }

  Kamery& k;
};

}  // namespace

QCoro::Task<> testKamer(Stanowisko& s) {
  TestKamer test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
