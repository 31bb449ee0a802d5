// The timeline under a real hand: presses, movements and wheels, and the edit that they leave.
#include "interface/edytor/os/os.h"

#include <QMouseEvent>
#include <QWheelEvent>

#include "interface/edytor/os/minimapa.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

// Three pieces of 20 s, each 200 px wide.
const Seg a{10000, 30000}, b{40000, 60000}, c{70000, 90000};

// The 60 s of the three pieces fill 600 px, so 10 px are 1 s as long as the whole is shown: x =
// 310 is 31 s on the timeline. The pieces hold times of the recording instead, in milliseconds.
// There the second one begins at 40000, though it lies at 20 s.
struct OsTest : testing::Test {
  OsTest() {
    uruchomRdzenProbny();
    os.resize(600, 300);
    os.show();
    model.widok.zablokujPrzenoszenie(false);
    // Without snapping an edge ends exactly where the pointer leaves it, and the numbers below can
    // be worked out from the pixels.
    model.granice.ustawPrzyciaganie(false);
  }

  // A movement has no button of its own but reports the left one as held, and a release reports
  // none as held, as Qt does with a real mouse. The timeline depends on this: a movement with
  // nothing held ends a gesture.
  void mysz(QEvent::Type co, double x, double y, Qt::KeyboardModifiers klawisze = {}) {
    const QPointF gdzie(x, y);
    const bool ruch = co == QEvent::MouseMove;
    QMouseEvent zdarzenie(co, gdzie, os.mapToGlobal(gdzie), ruch ? Qt::NoButton : Qt::LeftButton,
                          co == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton,
                          klawisze);
    QCoreApplication::sendEvent(&os, &zdarzenie);
  }
  void nacisnij(double x, double y = 150, Qt::KeyboardModifiers k = {}) {
    mysz(QEvent::MouseButtonPress, x, y, k);
  }
  void rusz(double x, double y = 150, Qt::KeyboardModifiers k = {}) {
    mysz(QEvent::MouseMove, x, y, k);
  }
  void pusc(double x, double y = 150) { mysz(QEvent::MouseButtonRelease, x, y); }
  void kliknij(double x, double y = 150, Qt::KeyboardModifiers k = {}) {
    nacisnij(x, y, k);
    pusc(x, y);
  }
  void kolko(double x, double y, QPoint ile, Qt::KeyboardModifiers k) {
    const QPointF gdzie(x, y);
    QWheelEvent zdarzenie(gdzie, os.mapToGlobal(gdzie), {}, ile, Qt::NoButton, k, Qt::NoScrollPhase,
                          false);
    QCoreApplication::sendEvent(&os, &zdarzenie);
  }

  // The model comes before the timeline that is built on it, and so is destroyed after it.
  ModelProbny model{std::vector{a, b, c}};
  Os os{model, Tryb::scripted};
};

TEST_F(OsTest, AClickPutsThePlayheadThereAndSelectsThePiece) {
  // 31 s lies in the second piece, which takes 20 to 40 s, and nearer to its end than to its
  // start.
  kliknij(310);
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 31);
  EXPECT_EQ(model.wybor.selection(), 1);
  EXPECT_EQ(model.wybor.activeSide(), Strona::koniec);
  kliknij(100, 150, Qt::ControlModifier);
  EXPECT_THAT(model.wybor.wielo(), ElementsAre(0, 1));
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 31);
  kliknij(500, 150, Qt::ShiftModifier);
  EXPECT_THAT(model.wybor.wielo(), ElementsAre(1, 2));  // from the one at the playhead
  // Selecting and moving the playhead leave nothing to undo.
  EXPECT_FALSE(model.historia.mozeCofnac());
}

TEST_F(OsTest, AnEdgeIsDraggedAsOneStepAndCanBeGivenUp) {
  model.wybor.ustawPlayhead(55);  // out of the way
  nacisnij(397);                  // just left of the seam: the end of the second piece
  rusz(394);                      // not yet a movement
  EXPECT_FALSE(model.historia.mozeCofnac());
  rusz(380);
  rusz(367);
  // From 397 to 367 are 30 px, so 3 s: the end goes from 60000 to 57000. It counts from the press,
  // so the 3 px that weren't yet a movement are included.
  EXPECT_THAT(model.lista(), ElementsAre(a, Seg{40000, 57000}, c));
  pusc(367);
  // The drag had several movements, but one undo takes all of it back and leaves no further step.
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));
  EXPECT_FALSE(model.historia.mozeCofnac());

  nacisnij(403);  // the start of the third one
  rusz(443);
  EXPECT_THAT(model.lista(), ElementsAre(a, b, Seg{74000, 90000}));
  EXPECT_TRUE(os.przerwijGest());
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));
  // The button is still down after the gesture was given up. What follows from the same press must
  // not start another one.
  rusz(300);
  pusc(300);
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));
}

TEST_F(OsTest, APieceThatIsHeldCanBePutElsewhere) {
  model.wybor.ustawPlayhead(55);
  nacisnij(100);
  // Holding still is what picks a piece up. The wait has to run the event loop, or the timeline
  // wouldn't notice the time passing.
  poczekaj(uplyw(Zycie::procesu(), 200ms));
  rusz(450);
  os.grab();  // while it is carried
  pusc(450);
  // 450 is in the first half of the third piece, which takes 400 to 600 px, so the carried one
  // lands before it.
  EXPECT_THAT(model.lista(), ElementsAre(b, a, c));
  os.grab();  // while it lands
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));

  // The same hand with moving locked: the hold picks up nothing, and the playhead follows the
  // pointer to 450 px, which is 45 s.
  model.widok.zablokujPrzenoszenie(true);
  nacisnij(100);
  poczekaj(uplyw(Zycie::procesu(), 200ms));
  rusz(450);
  pusc(450);
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 45);  // it was a scrub
}

// The piece of the next frame was selected when somebody clicked on the last one from near by.
TEST_F(OsTest, AClickSelectsThePieceUnderThePointerWhateverItsFrame) {
  model.poznajMedia({.wideo = true, .klatki = 25});
  // 1000 px are 1 s here, and the left edge is at 19.8 s, so x = 190 is 19.99 s, still in the
  // first piece. Frames are 40 ms apart, and the nearest one begins at 20 s, where the second
  // piece starts. The playhead goes there, but the selection must follow the pointer.
  model.widok.ustaw({false, 1000, 1000, 19.8, 19.8});
  kliknij(190);  // the nearest frame begins at 200
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 20);
  EXPECT_EQ(model.wybor.selection(), 0);
  EXPECT_EQ(model.wybor.activeSide(), Strona::koniec);
}

// Whoever clicked slowly with moving unlocked got nothing, or two pieces put together.
TEST_F(OsTest, ASlowClickIsAClick) {
  model.wybor.ustawPlayhead(55);
  kliknij(100);
  // Now the first and the third piece are selected. Had the hold carried them, they could have
  // landed side by side; as a click, it leaves only the first one selected.
  kliknij(500, 150, Qt::ControlModifier);
  nacisnij(150);
  poczekaj(uplyw(Zycie::procesu(), 200ms));
  rusz(152);
  pusc(152);
  EXPECT_THAT(model.lista(), ElementsAre(a, b, c));
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 15.2);
  EXPECT_THAT(model.wybor.zaznaczone(), ElementsAre(0));
}

TEST_F(OsTest, WhatIsHeldStaysUnderThePointerWhenTheViewMoves) {
  model.wybor.ustawPlayhead(55);
  // 30 px are 1 s, so the press at 300 is at 10 s, in the first piece. After the view has moved to
  // 40 s the same pixel is at 50 s, in the third one. No mouse movement comes between, so the
  // release itself has to work out the new place.
  model.widok.ustaw({false, 30, 30, 0, 0});
  nacisnij(300);
  poczekaj(uplyw(Zycie::procesu(), 200ms));
  model.widok.ustaw({false, 30, 30, 40, 40});  // the wheel turned: the pointer is at 50 s
  pusc(300);
  EXPECT_THAT(model.lista(), ElementsAre(b, a, c));
  model.historia.undo();

  model.widok.ustaw({});
  nacisnij(397);
  rusz(367);                                     // 3 s to the left
  model.widok.ustaw({false, 100, 100, 30, 30});  // zoomed in
  // 10 px to the right at 100 px a second are 0.1 s, and the end goes from 57000 to 57100. What
  // was dragged before the zoom keeps its 3 s and isn't measured again at the new scale.
  rusz(377);
  pusc(377);
  EXPECT_THAT(model.lista(), ElementsAre(a, Seg{40000, 57100}, c));
}

// The next piece was trimmed, or memory behind the last one was read.
TEST_F(OsTest, AGestureEndsWhenThePiecesChangeUnderIt) {
  using Zmiana = void (*)(ModelEdytora&);
  // A piece goes away, a step is taken back, or the whole list is replaced by a shorter one. After
  // the last, the numbers of the second and third piece point to nothing.
  const std::pair<const char*, Zmiana> zmiany[] = {
      {"delete", [](ModelEdytora& m) { m.edycja.killClip(1); }},
      {"undo", [](ModelEdytora& m) { m.historia.undo(); }},
      {"another program", [](ModelEdytora& m) {
         StanMontazu inny = m.montaz.stan();
         inny.segments = ListaFragmentow({a}, 1000);
         m.historia.zmien(std::move(inny));
       }}};
  for (const auto& [nazwa, zmien] : zmiany)
    for (const bool ruszono : {false, true})
      for (const double x : {397.0, 597.0, 300.0}) {  // two edges, and a piece that is held
        SCOPED_TRACE(testing::Message() << nazwa << ", moved " << ruszono << ", at " << x);
        ModelProbny inny{std::vector{a, b, c}};
        inny.widok.zablokujPrzenoszenie(false);
        Os inna(inny, Tryb::scripted);
        inna.resize(600, 300);
        inna.show();
        inny.edycja.killClip(0);
        inny.historia.undo();
        // This leaves a step that the "undo" case can take back while the button is down.
        inny.edycja.split(5);
        inny.wybor.ustawPlayhead(55);
        const auto mysz = [&](QEvent::Type co, double gdzie) {
          QMouseEvent z(co, {gdzie, 150}, inna.mapToGlobal(QPointF(gdzie, 150)), Qt::LeftButton,
                        Qt::LeftButton, {});
          QCoreApplication::sendEvent(&inna, &z);
        };
        mysz(QEvent::MouseButtonPress, x);
        // Edges are taken at once, but 300 is in the middle of a piece, which has to be held
        // first.
        if (x == 300) poczekaj(uplyw(Zycie::procesu(), 200ms));
        if (ruszono) mysz(QEvent::MouseMove, x - 20);
        zmien(inny);
        // Taken after the change and before the hand goes on: the rest of the gesture must leave
        // the pieces exactly like this.
        const std::vector<Seg> po = inny.lista();
        mysz(QEvent::MouseMove, x - 60);
        // Painting has to cope as well, between the change and the release.
        inna.grab();
        mysz(QEvent::MouseButtonRelease, x - 60);
        EXPECT_EQ(inny.lista(), po);
        // It returns false when there is no gesture to give up, so the change itself has ended it.
        EXPECT_FALSE(inna.przerwijGest());
      }
}

// Of 1 px, it went hundreds of places, and nobody saw it.
TEST_F(OsTest, WhatIsTooNarrowToBeSeenIsntCarried) {
  // 90 pieces of 0.9 s are 81 s in 600 px, so one is under 7 px wide and stays where it is. 20 of
  // them are 18 s, which makes 30 px each, enough to be carried.
  for (const auto& [klipow, przeniesiony] : {std::pair(90, false), {20, true}}) {
    std::vector<Seg> waskie;
    for (int i = 0; i < klipow; ++i) waskie.push_back({i * 1000, i * 1000 + 900});
    ModelProbny inny(waskie);
    inny.widok.zablokujPrzenoszenie(false);
    Os inna(inny, Tryb::scripted);
    inna.resize(600, 300);
    inna.show();
    const auto mysz = [&](QEvent::Type co, double x) {
      QMouseEvent z(co, {x, 150}, inna.mapToGlobal(QPointF(x, 150)), Qt::LeftButton, Qt::LeftButton,
                    {});
      QCoreApplication::sendEvent(&inna, &z);
    };
    // The middle of the eleventh piece, in pixels: ten pieces of 0.9 s lie before it, so 9.45 s
    // times the scale, about 70 px with 90 pieces and 315 with 20.
    const double x = (inny.segments().startKlipu(10) + 0.45) * inny.widok.pps();
    mysz(QEvent::MouseButtonPress, x);
    poczekaj(uplyw(Zycie::procesu(), 200ms));
    mysz(QEvent::MouseMove, 500);
    mysz(QEvent::MouseButtonRelease, 500);
    EXPECT_EQ(inny.lista() != waskie, przeniesiony) << klipow;
  }
}

TEST_F(OsTest, AReleaseThatNobodyReportedEndsTheGesture) {
  model.wybor.ustawPlayhead(55);
  nacisnij(397);
  rusz(367);
  // The pointer comes back with no button held, so the release must have happened elsewhere. The
  // gesture ends there but isn't given up: the 3 s already trimmed stay, and the movement to 100
  // adds nothing.
  QMouseEvent bezPrzycisku(QEvent::MouseMove, {200, 150}, os.mapToGlobal(QPointF(200, 150)),
                           Qt::NoButton, Qt::NoButton, {});
  QCoreApplication::sendEvent(&os, &bezPrzycisku);
  rusz(100);
  EXPECT_THAT(model.lista(), ElementsAre(a, Seg{40000, 57000}, c));
  EXPECT_FALSE(model.historia.przesuwanie());
}

// Two quick steps back: the second piece took the first one's number, and stayed away with it.
TEST(RuchyKlipow, OnlyThePieceOnItsWayIsMissingFromTheRow) {
  RuchyKlipow ruchy;
  ruchy.zmienily(ListaFragmentow({a, c}, 1000), ListaFragmentow({a, b, c}, 1000), 0);
  const Seg pierwszy{0, 5000};
  // The second piece has been on its way back since 0, as number 1. Now another is put in front of
  // all, and it becomes number 2. At 0.15 only the new number 0 may be hidden; a 1 that was kept
  // would hide the first of the old pieces.
  ruchy.zmienily(ListaFragmentow({a, b, c}, 1000), ListaFragmentow({pierwszy, a, b, c}, 1000), 0.1);
  ChwilaOsi chwila;
  ruchy.dodajDo(chwila, 100, 0.15);
  EXPECT_THAT(chwila.ustawienie.ukryte, ElementsAre(0));
}

TEST_F(OsTest, TheRulerAndThePlayheadItselfAreTaken) {
  nacisnij(200, 10);
  rusz(333, 40);
  pusc(333, 40);
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 33.3);
  // The playhead is at 333 px, so this is 7 px beside it. The distance is kept while it is
  // dragged: 10 px to the right add 1 s.
  nacisnij(340);  // near it: it doesn't jump to the pointer
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 33.3);
  rusz(350);
  pusc(350);
  EXPECT_NEAR(model.glowica.playhead(), 34.3, 1e-9);
}

TEST_F(OsTest, TheBladeCutsWhereItIsPressed) {
  model.wybor.ustawPlayhead(55);
  model.widok.ustawNarzedzie(Narzedzie::zyletka);
  kliknij(250);
  // 250 px are 25 s, 5 s into the second piece, so it is cut at 45000 of the recording.
  EXPECT_THAT(model.lista(), ElementsAre(a, Seg{40000, 45000}, Seg{45000, 60000}, c));
}

TEST_F(OsTest, TheWheelZoomsAtThePointerAndScrolls) {
  for (const Qt::KeyboardModifier k : {Qt::ControlModifier, Qt::AltModifier, Qt::MetaModifier}) {
    model.widok.ustaw({});
    kolko(300, 150, k == Qt::AltModifier ? QPoint(120, 0) : QPoint(0, 120), k);  // Alt turns it
    // One notch of 120 makes e to the power of 0.192 out of the scale, so 10 px a second become
    // about 12.1.
    EXPECT_NEAR(model.widok.polozenie().ppsCel, 10 * std::exp(120 * 0.0016), 1e-9);
  }
  model.widok.ustaw({false, 100, 100, 10, 10});
  kolko(300, 150, {0, -120}, {});
  // 120 px at 100 px a second are 1.2 s, added to the 10 s where the view began.
  EXPECT_NEAR(model.widok.polozenie().przewiniecieCel, 11.2, 1e-9);
  model.widok.ustaw({});
  kolko(300, 150, {0, -120}, Qt::ControlModifier);  // nothing is farther away than all of it
  EXPECT_TRUE(model.widok.polozenie().dopasowany);
}

TEST_F(OsTest, TheMinimapMovesItsWindowOrThePlayhead) {
  Minimapa mapa(model, Tryb::scripted);
  mapa.resize(600, 44);
  const auto mysz = [&](QEvent::Type co, double x) {
    QMouseEvent z(co, {x, 10}, {x, 10}, Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&mapa, &z);
  };
  // The minimap shows 60 s in 600 px, so the window lies from 200 to 300 px on it. The press at
  // 250 takes hold of it, and 100 px to the right move it by 10 s.
  model.widok.ustaw({false, 60, 60, 20, 20});  // shows 10 s
  mysz(QEvent::MouseButtonPress, 250);
  mysz(QEvent::MouseMove, 350);
  EXPECT_NEAR(model.widok.lewa(), 30, 1e-9);
  mysz(QEvent::MouseMove, 5000);
  // The window is 10 s wide and the whole is 60 s, so its left edge stops at 50.
  EXPECT_NEAR(model.widok.lewa(), 50, 1e-9);
  mysz(QEvent::MouseButtonRelease, 5000);
  EXPECT_EQ(model.glowica.playhead(), 0);
  // The window is now at 500 to 600 px, so this press is beside it and sets the playhead instead.
  // The view goes to 5 s, which puts the 10 s in its middle.
  mysz(QEvent::MouseButtonPress, 100);
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 10);
  EXPECT_DOUBLE_EQ(model.widok.polozenie().przewiniecieCel, 5);  // the timeline shows it
}

}  // namespace
}  // namespace muravel::interfejs
