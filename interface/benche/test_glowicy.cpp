/*
 * Checks that the playhead stays with the material under it while the edit changes around it. A
 * case puts the playhead at a share of the edit, notes its timeline position and the source time
 * below it, deletes or restores something, and compares. Changes before the playhead must shift it
 * on the timeline yet keep its source time; changes after it must not move it. The last two cases
 * cover the view, which has to keep the playhead in sight, and the conversion from edited to
 * source time and back.
 */
#include "interface/benche/test_edycji.h"
#include "interface/benche/testy.h"

namespace muravel::interfejs {
namespace {

class TestGlowicy : TestEdycji {
 public:
  explicit TestGlowicy(Stanowisko& s) : TestEdycji(s, "glowica") {}

  QCoro::Task<> wszystko() {
    if (wystarczy(12)) {
      usuniety();
      usunieteNaraz();
      usunietyDalej();
      usunietyPodGlowica();
      cofnieteCiecie();
      cofnietaEdycja();
      co_await kadr();
      tamIZPowrotem();
    }
    r.koniec();
  }

 private:
  // Where the playhead stood, and what lay under it.
  struct Miejsce {
    double os, material;
  };
  // Within this class the name means this method and hides the free teraz() that reads the clock.
  Miejsce teraz() const { return {m.glowica.playhead(), s.pod()}; }
  Miejsce postaw(double ulamek) {
    // The reset comes first, because the share is counted over the pieces as they then stand.
    odNowa();
    s.glowicaNaMaterial(ulamek);
    return teraz();
  }
  void opisz(const std::string& co, Miejsce przed) const {
    r.info("{}: głowica {:.3f} → {:.3f} s osi, materiał {:.3f} → {:.3f} s", co, przed.os,
           teraz().os, przed.material, teraz().material);
  }
  // A playhead in a pause gives NaN, which compares as false, so the check then fails instead of
  // passing by chance.
  bool tenSam(Miejsce przed) const { return blisko(s.pod(), przed.material); }

  int usunPierwsze() {  // up to three tenths of the edit
    // With 45 pieces ix(0.3) is 13, so pieces 0 to 12 go. The minimum of 12 pieces still gives 3.
    const int ile = s.ix(0.3);
    m.wybor.selectClip(0);
    m.wybor.zaznaczDo(ile - 1);
    m.edycja.killSelected();
    return ile;
  }

  void usuniety() {
    const Miejsce przed = postaw(0.75);
    const int i = s.ix(0.075);
    m.edycja.killClip(i);
    opisz(fmt::format("usunięty klip {}", i), przed);
    r.sprawdz(tenSam(przed), "głowica została przy tym samym materiale");
    r.sprawdz(teraz().os < przed.os, "głowica cofnęła się na osi");
  }

  void usunieteNaraz() {
    const Miejsce przed = postaw(0.875);
    const int ile = usunPierwsze();
    opisz(fmt::format("usunięte {} klipów", ile), przed);
    r.sprawdz(tenSam(przed), "głowica została przy tym samym materiale (wielo)");
  }

  void usunietyDalej() {
    const Miejsce przed = postaw(0.125);
    const int i = s.ix(0.75);
    m.edycja.killClip(i);
    r.info("usunięty klip {} (za głowicą): {:.3f} → {:.3f} s", i, przed.os, teraz().os);
    r.sprawdz(blisko(teraz().os, przed.os, 0.001), "głowica za nic nie drgnęła");
  }

  void usunietyPodGlowica() {
    odNowa();
    const int i = s.zMaterialem(s.ix(0.25));
    // Read before the deletion, since index i means the following piece afterwards. The join is
    // left at this time.
    const double styk = s.segments().startKlipu(i);
    s.glowicaNa(s.wKlipie(i, 0.3));
    m.edycja.killClip(i);
    r.info("głowica na usuwanym klipie: {:.3f} s, styk {:.3f} s", teraz().os, styk);
    r.sprawdz(blisko(teraz().os, styk), "głowica stanęła na styku");
  }

  void cofnieteCiecie() {
    odNowa();
    // Searching only the first half keeps the cut ahead of the playhead at 0.625, so restoring it
    // pushes the playhead forward. The search starts at 1 or later because piece i - 1 is read.
    int i = std::max(s.ix(0.1), 1);
    const int dokad = s.ix(0.5);
    while (i < dokad && !(s.material(i - 1) && s.material(i) && wyrwa(i - 1) > 0.01)) ++i;
    if (i >= dokad) {
      r.info("brak cięcia z wyrwą w pierwszej połowie, pomijam przypadek 5");
      return;
    }
    // This resets the edit again, but the search ran on the same reset edit, so i still names the
    // same cut.
    const Miejsce przed = postaw(0.625);
    m.edycja.removeCut(i);
    opisz(fmt::format("cofnięte cięcie przed klipem {}", i), przed);
    r.sprawdz(tenSam(przed), "głowica została przy tym samym materiale (cofnięcie)");
    r.sprawdz(teraz().os > przed.os, "głowica przesunęła się w przód");
  }

  void cofnietaEdycja() {
    const Miejsce przed = postaw(0.75);
    m.edycja.killClip(s.ix(0.05));
    m.historia.undo();
    r.info("po Ctrl+Z: materiał {:.3f} → {:.3f} s", przed.material, teraz().material);
    r.sprawdz(tenSam(przed), "Ctrl+Z wrócił głowicę do tego samego materiału");
  }

  // A fifth of the edit is in view, with the playhead in its middle. Near the end the shorter edit
  // alone would bring the view back to it.
  QCoro::Task<> kadr() {
    postaw(0.5);
    constexpr double szerokosc = 1200;
    const double kadr = s.trwanie() / 5;
    m.widok.ustawSzerokosc(szerokosc);
    // For an edit of 600 s, 120 s are in view and the scale is 1200 / 120 = 10.
    s.pokaz(std::max(m.glowica.playhead() - kadr / 2, 0.0), szerokosc / kadr);
    usunPierwsze();
    // The view may still be scrolling towards its target, so the playhead's place in it is
    // measured only once both agree to 0.02 s, or after 5 s.
    const auto stoi = [this] {
      const Widok::Polozenie& p = m.widok.polozenie();
      return blisko(p.przewiniecie, p.przewiniecieCel, 0.02);
    };
    co_await s.czekajNa(stoi, 5);
    const double gdzie = m.glowica.playhead() - m.widok.lewa();
    r.info("kadr {:.1f} s: głowica {:.1f} s od lewej krawędzi", m.widok.span(), gdzie);
    r.sprawdz(gdzie >= 0 && gdzie <= m.widok.span(), "głowica została w kadrze");
  }

  void tamIZPowrotem() {
    odNowa();
    double najwiekszy = 0;
    int wPauzie = 0;
    for (int i = 0; i < 200; ++i) {
      const double x = s.trwanie() * i / 200;
      // A point in a pause has no source time to convert back from, so it is only counted.
      if (const auto zrodlo = s.segments().rawTime(x))
        najwiekszy = std::max(najwiekszy,
                              std::abs(s.segments().editedTime(m.nagranie.probka(*zrodlo), x) - x));
      else
        ++wPauzie;
    }
    r.info("największy błąd tam i z powrotem: {:.6f} s (punktów w pauzie: {})", najwiekszy,
           wPauzie);
    // If all 200 points lay in pauses, the error would stay 0 and prove nothing, hence the second
    // condition.
    r.sprawdz(najwiekszy < 0.001 && wPauzie < 200,
              "oś zmontowana → surowa → zmontowana wraca na miejsce");
  }
};

}  // namespace

QCoro::Task<> testGlowicy(Stanowisko& s) {
  TestGlowicy test(s);
  co_await test.wszystko();
}

}  // namespace muravel::interfejs
