/*
 * Checks how the view of the timeline zooms, scrolls and keeps its place when the edit or the
 * playhead moves. The view has a scale in pixels per second and a left edge in seconds, each with
 * a current value and a target: zoom and pan set targets, and klatka brings the current values
 * closer by one frame. An edit shifts the view as well, without a call from the test. In the
 * playback tests the player doesn't move the playhead; the tests set it themselves.
 */
#include "interface/model/widok.h"

#include "interface/model/projekt_probny.h"

namespace muravel::interfejs {
namespace {

// 100 s on 1000 pixels.
struct WidokTest : testing::Test {
  ModelProbny model{std::vector<Seg>{{0, 100000}}};
  Widok& widok = model.widok;

  void doKonca() {
    // klatka returns false once the view has arrived. The limit of 300 frames, 5 s, ends the loop
    // if it never does.
    for (int i = 0; i < 300 && widok.klatka(1.0 / 60); ++i) continue;
  }
  double cel() const { return widok.polozenie().przewiniecieCel; }
};

TEST_F(WidokTest, ZoomKeepsWhatIsUnderThePointer) {
  widok.zoom(0.5, 300);  // it is all there already
  EXPECT_TRUE(widok.polozenie().dopasowany);
  // Fitted, the scale is 10, so pixel 300 shows 30 s. At 20 pixels per second the left edge must
  // go to 30 - 300 / 20 = 15, and 30 s has to stay under the pointer in each frame on the way, not
  // just at the end.
  widok.zoom(2, 300);
  EXPECT_DOUBLE_EQ(widok.polozenie().ppsCel, 20);
  EXPECT_DOUBLE_EQ(cel(), 15);
  for (bool dalej = true; dalej;) {
    dalej = widok.klatka(1.0 / 60);
    EXPECT_NEAR(widok.lewa() + 300 / widok.pps(), 30, 1e-6);
  }
  EXPECT_DOUBLE_EQ(widok.pps(), 20);

  // The scale stops at 1200, and zooming far out ends in the fitted view.
  widok.zoom(1e9, 0);
  EXPECT_DOUBLE_EQ(widok.polozenie().ppsCel, 1200);
  widok.zoom(1e-9, 500);
  doKonca();
  EXPECT_TRUE(widok.polozenie().dopasowany);
  EXPECT_EQ(widok.lewa(), 0);
}

TEST_F(WidokTest, ScrollsWithinTheEdit) {
  widok.pan(5, Widok::Jak::od_razu);
  EXPECT_EQ(cel(), 0);
  widok.ustaw({.dopasowany = false, .ppsTeraz = 100, .ppsCel = 100});
  // At this scale 10 s are in view, so the left edge can't pass 90. With the last 60 s cut away
  // below, the limit drops to 30 and the target has to follow.
  widok.pan(1000);
  EXPECT_DOUBLE_EQ(cel(), 90);
  model.edycja.split(40);
  model.edycja.killClip(1);
  EXPECT_DOUBLE_EQ(cel(), 30);
}

TEST_F(WidokTest, BringsThePlayheadIntoView) {
  // The view shows 50 to 60 s. A playhead well inside leaves it alone; one outside or too near an
  // edge is put in the middle, so 59 gives 54. For 2 the middle would need -3, which stops at 0.
  const std::pair<double, double> przypadki[] = {
      {51.3, 50}, {58.7, 50}, {59, 54}, {50.5, 45.5}, {2, 0}};
  for (const auto& [glowica, oczekiwany] : przypadki) {
    SCOPED_TRACE(glowica);
    // In order: fitted or not, scale now and its target, left edge now and its target.
    widok.ustaw({false, 100, 100, 50, 50});
    model.glowica.ustaw(glowica);
    widok.dociagnijWidokDoGlowicy();
    EXPECT_NEAR(cel(), oczekiwany, 1e-9);
  }
}

// The view flew from where a piece was dropped to a playhead minutes away.
TEST_F(WidokTest, AnEditKeepsThePlayheadInSightWhereItWas) {
  model.edycja.split(10);
  model.edycja.split(20);
  // The cut takes 10 s out before the playhead. Seen from 30 it is out of sight, and the view
  // stays; seen from 60 it is 5 s in, and the view moves to 50 to keep it there.
  for (const auto& [widac, oczekiwany] : {std::pair(30, 30), {60, 50}}) {
    SCOPED_TRACE(widac);
    model.glowica.ustaw(65);
    widok.ustaw({false, 100, 100, double(widac), double(widac)});
    model.edycja.killClip(1);
    EXPECT_DOUBLE_EQ(model.glowica.playhead(), 55);
    EXPECT_DOUBLE_EQ(cel(), oczekiwany);
    model.historia.undo();
  }
}

// The next click met another piece.
TEST_F(WidokTest, SomebodyElsesEditMovesNothingInView) {
  model.edycja.split(30);
  model.edycja.split(35);
  const auto przyjmij = [&](std::vector<Seg> fragmenty) {
    StanMontazu nowy = model.montaz.stan();
    nowy.segments = ListaFragmentow(std::move(fragmenty), 1000);
    model.historia.przyjmij(std::move(nowy));
  };
  for (const double glowica : {2.0, 50.5, 59.0}) {
    // The view is still on its way from 50 to 51, so both values have to shift by the same amount.
    // The last of the three edits restores the first state for the next round.
    widok.ustaw({false, 100, 100, 50, 51});
    model.glowica.ustaw(glowica);
    przyjmij({{10000, 30000}, {30000, 35000}, {35000, 100000}});
    EXPECT_DOUBLE_EQ(widok.lewa(), 40) << glowica;
    EXPECT_DOUBLE_EQ(cel(), 41);
    przyjmij({{0, 30000}, {0, 10000, true}, {30000, 35000}, {35000, 100000}});
    EXPECT_DOUBLE_EQ(widok.lewa(), 60);
    przyjmij({{0, 30000}, {30000, 35000}, {35000, 100000}});
    EXPECT_DOUBLE_EQ(widok.lewa(), 50);
  }
}

TEST_F(WidokTest, LanesScrollWithinTheirHeight) {
  widok.przewinPasy(500, 300);
  EXPECT_EQ(widok.przewinieciePasow(), 300);
  // The old offset is first brought down to the new limit and then moved: 300 becomes 100, then
  // 80.
  widok.przewinPasy(-20, 100);  // there is less to scroll now
  EXPECT_EQ(widok.przewinieciePasow(), 80);
  widok.przewinPasy(-500, 100);
  EXPECT_EQ(widok.przewinieciePasow(), 0);
}

// A player whose playhead moves a little every frame.
struct Grajacy : GraczMontazu {
  bool gra() const override { return wlaczony; }
  void stop() override { wlaczony = false; }
  void graj() override { wlaczony = true; }
  // Keeps the targets of jumps, so that a test can see where playback was sent.
  void skok(double, double dokad) override { skoki.push_back(dokad); }
  bool wlaczony = true;
  std::vector<double> skoki;
};

TEST(WidokPodczasOdtwarzania, FollowsThePlayhead) {
  Grajacy odtwarzacz;
  ModelEdytora model(projektProbny({{{0, 100000}}}), odtwarzacz);
  const auto gdzie = [&](bool plynnie) {  // in the view after 40 s
    model.widok.plynnePodazanie = plynnie;
    model.widok.ustaw({false, 100, 100, 0, 0});
    for (double t = 0; t < 40; t += 1.0 / 60) {
      model.glowica.ustaw(t);
      model.widok.klatka(1.0 / 60);
    }
    // As a share of the view, which is 10 s wide here.
    return (model.glowica.playhead() - model.widok.polozenie().przewiniecieCel) / 10;
  };
  EXPECT_NEAR(gdzie(true), 0.63, 0.01);
  const double stronami = gdzie(false);
  EXPECT_GE(stronami, 0.25);
  EXPECT_LE(stronami, 0.88);
}

// A click far to the right flung the view on by as much, and the playhead lurched to the right and
// back while somebody zoomed in on it.
TEST(WidokPodczasOdtwarzania, JumpsAndZoomsAreSteady) {
  Grajacy odtwarzacz;
  ModelEdytora model(projektProbny({{{0, 100000}}}), odtwarzacz);
  model.widok.ustaw({false, 20, 20, 10, 10});
  double poprzednio = 800;
  for (int i = 0; i < 90; ++i) {
    // The playhead starts at pixel (50 - 10) * 20 = 800, and the five zooms are centred there, so
    // they alone shouldn't move it on the screen.
    if (i < 45 && i % 9 == 0) model.widok.zoom(1.2, 800);
    model.glowica.ustaw(50 + i / 60.0);
    model.widok.klatka(1.0 / 60);
    const double x = (model.glowica.playhead() - model.widok.lewa()) * model.widok.pps();
    EXPECT_LE(x, poprzednio + 1) << i;  // the view catches up with it,
    EXPECT_GE(x, poprzednio - 5) << i;  // but slowly
    poprzednio = x;
  }
}

TEST(WidokPodczasOdtwarzania, ADragLeavesItOnItsMaterial) {
  Grajacy odtwarzacz;
  ModelEdytora model(projektProbny({{{0, 10000}, {20000, 30000}}}), odtwarzacz);
  model.glowica.ustaw(14);
  model.historia.snapshot();
  model.granice.move(0, Strona::koniec, 7);
  // 15 s is 5 s into the second piece of the old edit. With the first piece cut to 7 s, the same
  // material is at 7 + 5 = 12.
  model.glowica.ustaw(15);  // the edit as it was still plays
  model.granice.zakonczPrzesuwanie();
  EXPECT_EQ(model.glowica.playhead(), 12);
}

TEST(WidokPodczasOdtwarzania, TheSelectionHoldsUntilPlaybackEntersAnotherPiece) {
  Grajacy odtwarzacz;
  ModelEdytora model(projektProbny({{{0, 1000}, {2000, 3000}, {4000, 9000}}}), odtwarzacz);
  model.wybor.stepKazde(Wybor::Kierunek::dalej);
  EXPECT_THAT(odtwarzacz.skoki, testing::ElementsAre(0.5));  // half the piece before is heard
  EXPECT_EQ(model.wybor.selection(), 1);
  // Still in the piece before the selected one: this lead-in mustn't take the selection back.
  model.glowica.ustaw(0.9);
  EXPECT_FALSE(model.wybor.pusciZaGlowica());
  model.glowica.ustaw(2.1);
  EXPECT_TRUE(model.wybor.pusciZaGlowica());
  EXPECT_EQ(model.wybor.selection(), 2);
  model.wybor.stepKazde(Wybor::Kierunek::dalej);
  EXPECT_EQ(model.wybor.selection(), 2);  // there is no further join
}

}  // namespace
}  // namespace muravel::interfejs
