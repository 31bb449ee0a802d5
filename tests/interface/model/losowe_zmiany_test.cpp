/*
 * Throws thousands of random edits at a model and checks after each that the edit is still sound.
 * Szalony first moves the playhead or the selection, then makes one change; the test notes the
 * state before and after it. It then compares pieces, playhead, selection and the way through undo
 * and redo. The seed is fixed, so the number of a failing step leads to the same edit again.
 */
#include <random>

#include "interface/bridge/wywolania.h"
#include "interface/model/dluga_rozmowa.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

// Somebody who edits without rhyme or reason.
class Szalony {
 public:
  // Keeps a reference, so the model has to outlive it.
  Szalony(ModelEdytora& model, unsigned ziarno) : m_(model), los_(ziarno) {}

  void zmien() {
    const int i = klip();
    switch (liczba(16)) {
      case 0:
        m_.edycja.split(czas());
        break;
      case 1:
        m_.edycja.killClip(i);
        break;
      case 2:
        m_.wybor.selectClip(i);
        // The end of the selection may lie beyond the last piece; the model has to cope with that.
        m_.wybor.zaznaczDo(i + liczba(4));
        m_.edycja.killSelected();
        break;
      case 3:
        m_.edycja.removeCut(i);
        break;
      case 4:
        m_.edycja.cofnij();
        break;
      case 5:
        m_.edycja.wstawCisze();
        break;
      // One snapshot comes before the moves, so the whole drag is one step of undo. The offset is
      // the difference of two random times and can point either way, far past the neighbours.
      case 6: {  // a drag
        m_.wybor.selectClip(i, strona());
        m_.historia.snapshot();
        for (int krok = 0; krok < 3; ++krok)
          m_.granice.move(i, m_.wybor.activeSide(),
                          m_.granice.boundary(i, strona()) + czas() - czas());
        m_.granice.zakonczPrzesuwanie();
        break;
      }
      case 7:
        m_.granice.stepBoundary(strona(),
                                liczba(2) ? Wybor::Kierunek::dalej : Wybor::Kierunek::wstecz);
        break;
      case 8:
      case 9: {
        // The range can run past the last word, by up to 11.
        const int slowo = liczba(m_.nagranie.ileSlow());
        m_.edycjaTekstem.odwrocSlowa(slowo, slowo + liczba(12));
        break;
      }
      case 10: {
        const auto& ciecia = m_.tekst.cieciaWTekscie();
        if (!ciecia.empty())
          m_.edycjaTekstem.przywrocCiecie(
              ciecia[static_cast<std::size_t>(liczba(static_cast<int>(ciecia.size())))]);
        break;
      }
      case 11: {
        // Times in the recording, not in the edit; the end can lie up to 8 s further and so beyond
        // the recording.
        const double od = zrodlo();
        m_.edycjaTekstem.zmienCzas(
            liczba(2) ? EdycjaTekstem::Zmiana::wytnij : EdycjaTekstem::Zmiana::przywroc, od,
            od + liczba(8000) / 1000.0);
        break;
      }
      case 12:
        m_.historia.redo();
        break;
      case 13:
        m_.edycja.przenies({i}, klip());
        break;
      // Takes the two numbers left over, 14 and 15, so undo comes up twice as often as redo.
      default:
        m_.historia.undo();
        break;
    }
  }

  void przejdz() {
    if (liczba(2))
      m_.wybor.ustawPlayhead(czas());
    else
      m_.wybor.selectClip(klip(), strona());
  }

 private:
  // Gives 0 when there is nothing to choose from, as after the last piece was deleted; the modulo
  // by zero would be undefined.
  int liczba(int ile) {
    return ile > 0 ? static_cast<int>(los_() % static_cast<unsigned>(ile)) : 0;
  }
  int klip() { return liczba(m_.segments().size()); }
  Strona strona() { return liczba(2) ? Strona::koniec : Strona::poczatek; }
  // The duration is multiplied first, as a double, so the division isn't one of integers. The
  // result stays below the duration.
  double czas() { return m_.segments().editedDuration() * liczba(1 << 20) / (1 << 20); }
  double zrodlo() { return m_.nagranie.analiza().duration * liczba(1 << 20) / (1 << 20); }

  ModelEdytora& m_;
  std::mt19937 los_;
};

class LosoweZmiany : public testing::TestWithParam<double> {};

TEST_P(LosoweZmiany, KeepTheEditWhole) {
  uruchomRdzenProbny();
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(40))));
  if (GetParam() > 0) model.luz.ustawSiatke(GetParam());
  Szalony szalony(model, 7);
  const auto nagranie = model.nagranie.dlugosc();

  for (int i = 0; i < 4000 && !testing::Test::HasFailure(); ++i) {
    SCOPED_TRACE(i);
    szalony.przejdz();
    // A copy, because the change that follows works on the model's own state.
    const StanMontazu przed = model.montaz.stan();
    const double glowica = model.glowica.playhead();
    const auto material = model.glowica.rawTime();
    const std::size_t krokow = model.historia.stosy().cofania.size();
    szalony.zmien();
    const StanMontazu po = model.montaz.stan();

    // No piece is empty or starts before the recording. A pause isn't taken from the recording, so
    // its end isn't held to the recording's length.
    for (const Seg& seg : po.segments) {
      ASSERT_LT(seg.r0, seg.r1);
      ASSERT_GE(seg.r0, 0);
      if (!seg.cisza) ASSERT_LE(seg.r1, nagranie);
    }
    ASSERT_TRUE(doKlatek(model.nagranie, po) == po);  // nothing would move when it is opened again
    // The playhead is where its material is now, or at the edge nearest to it.
    const double teraz = model.glowica.playhead();
    ASSERT_GE(teraz, 0);
    ASSERT_LE(teraz, po.segments.editedDuration());
    // Checked only where the playhead stood on material and had to move. Passing teraz picks the
    // nearest place if the material plays more than once.
    if (material && teraz != glowica)
      ASSERT_NEAR(teraz, po.segments.editedTime(model.nagranie.probka(*material), teraz), 0.001);
    if (const auto wybrany = model.wybor.selection()) ASSERT_TRUE(po.segments.ma(*wybrany));

    // One step back is exactly what was, one forward exactly what is.
    if (po == przed || model.historia.stosy().cofania.size() < krokow) continue;
    model.historia.undo();
    ASSERT_EQ(model.montaz.stan(), przed);
    model.historia.redo();
    ASSERT_EQ(model.montaz.stan(), po);
    // What the views ask for.
    for (int k = 0; k < po.segments.size(); ++k) model.kolory.barwaStyku(k);
    // A piece can be marked once at most.
    ASSERT_LE(model.kolory.flagged().size(), po.segments.lista().size());
  }
}

INSTANTIATE_TEST_SUITE_P(Klatki, LosoweZmiany, testing::Values(0, 25, 29.97));

}  // namespace
}  // namespace muravel::interfejs
