/*
 * Runs edits on a small trial model and compares the list of pieces, the selection, the playhead
 * and the undo history afterwards. Pieces are given in samples of the source, 1000 to the second,
 * while split and the playhead count seconds of the edited result, where the pieces stand end to
 * end. An edit that is refused has to leave no undo step, so many tests look at the history as
 * well as at the pieces.
 */
#include "interface/model/edycja.h"

#include "interface/model/projekt_probny.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

// The first fragment crosses the border of a and b at 40000 and is split there. No word lies in c,
// so the whole clip from 60000 to 100000 stands in for its fragment of 70000 to 80000.
TEST(OtwarcieMontazu, SplitsAtClipsAndKeepsSilentOnesWhole) {
  const ModelProbny model(
      {.fragmenty = {{5000, 45000}, {70000, 80000}},
       .slowa = {{10, 11}, {42, 43}},
       .klipy = {{"a", {}, 0, 40000}, {"b", {}, 40000, 60000}, {"c", {}, 60000, 100000}}});
  EXPECT_THAT(model.lista(), ElementsAre(Seg{5000, 40000}, Seg{40000, 45000}, Seg{60000, 100000}));
  EXPECT_THAT(model.klipyBezMowy(), ElementsAre("c"));
}

// Without a word to go by, the gap between the two fragments and the stretch before the first come
// back, and the file itself is listed as silent although no clips were given.
TEST(OtwarcieMontazu, WithoutWordsAFileStaysWhole) {
  const ModelProbny model({.fragmenty = {{5000, 6000}, {70000, 80000}}, .slowa = {}});
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 80000}));
  EXPECT_THAT(model.klipyBezMowy(), ElementsAre("rozmowa.wav"));
}

TEST(OtwarcieMontazu, TheSavedEditComesBackAsFarAsItWasRecorded) {
  MontazDto zapisany;
  // The order is kept even where it runs against the source. The pause may be longer than the
  // recording, as it takes nothing from it; the piece that runs past the end is trimmed to 100000,
  // and the one that starts after it is dropped.
  zapisany.segments = {
      {70000, 80000}, {0, 200000, true}, {0, 3000}, {90000, INT64_MAX}, {200000, 300000}};
  zapisany.playhead = 1e300;
  const ModelProbny model({.fragmenty = {{0, 1000}}, .montaz = zapisany});
  EXPECT_THAT(model.lista(), ElementsAre(Seg{70000, 80000}, Seg{0, 200000, true}, Seg{0, 3000},
                                         Seg{90000, 100000}));
  EXPECT_EQ(model.glowica.playhead(), model.segments().editedDuration());
}

// Each of the two refused splits would leave a piece of 10 samples, one on the left, one on the
// right; 11 samples are enough. The hand-made edge is noted by its place in the source, 10011, not
// by its time in the edit.
TEST(Edycja, ASplitSelectsTheLeftPiece) {
  ModelProbny model(std::vector<Seg>{{10000, 20000}});
  EXPECT_FALSE(model.edycja.split(0.010));  // no piece gets that short
  EXPECT_FALSE(model.edycja.split(9.990));
  EXPECT_FALSE(model.historia.mozeCofnac());
  EXPECT_TRUE(model.edycja.split(0.011));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{10000, 10011}, Seg{10011, 20000}));
  EXPECT_TRUE(model.montaz.stan().handMade->ma(10011));
  EXPECT_EQ(model.wybor.selection(), 0);
  EXPECT_EQ(model.wybor.activeSide(), Strona::koniec);
}

TEST(Edycja, DeletingLeavesThePlayheadOnItsMaterial) {
  ModelProbny model({{0, 10000}, {20000, 30000}, {40000, 50000}});
  // 23 s is 3 s into the third piece, at 43 s of the source. Without the 10 s in front of it the
  // same material plays at 13 s.
  model.wybor.ustawPlayhead(23);
  model.edycja.killClip(0);
  EXPECT_EQ(model.glowica.playhead(), 13);
  model.historia.undo();
  EXPECT_EQ(model.glowica.playhead(), 23);

  model.wybor.selectClip(0);
  model.wybor.przelacz(2);
  model.edycja.killSelected();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{20000, 30000}));
  EXPECT_EQ(model.glowica.playhead(), 10);  // its material is gone: the nearest edge
  EXPECT_TRUE(model.glowica.naKoncu());
  model.edycja.killClip(0);
  EXPECT_TRUE(model.segments().empty());
  EXPECT_EQ(model.wybor.selection(), std::nullopt);
  model.edycja.killSelected();
  EXPECT_FALSE(model.edycja.cutAtPlayhead());
  EXPECT_FALSE(model.edycja.wstawCisze());
  // One, two and one deleted. Undo brought the first piece back but doesn't lower the count.
  EXPECT_EQ(model.historia.liczniki.usunieteKlipy, 4);
}

TEST(Edycja, UndoesACut) {
  struct Przypadek {
    int klip;
    Strona strona;
    std::optional<Edycja::Cofalne> cofalne;
    std::vector<Seg> po;
  };
  // The first two pieces have 5 s of source between them, which come back as one joined piece. The
  // second and third touch at 20000, so nothing is missing there and they are only joined. The
  // last one already ends where the recording does.
  const std::vector<Seg> przed{{2000, 10000}, {15000, 20000}, {20000, 30000}, {5000, 100000}};
  const std::vector<Przypadek> przypadki{
      {0,
       Strona::poczatek,
       {{DoCofniecia::poczatek, 2}},
       {{0, 10000}, {15000, 20000}, {20000, 30000}, {5000, 100000}}},
      {0,
       Strona::koniec,
       {{DoCofniecia::styk, 5}},
       {{2000, 20000}, {20000, 30000}, {5000, 100000}}},
      {2,
       Strona::poczatek,
       {{DoCofniecia::zlaczenie, {}}},
       {{2000, 10000}, {15000, 30000}, {5000, 100000}}},
      {2, Strona::koniec, {}, przed},  // the next piece begins earlier in the source
      {3, Strona::koniec, {}, przed}};
  for (const auto& [klip, strona, cofalne, po] : przypadki) {
    SCOPED_TRACE(klip);
    ModelProbny model(przed);
    model.wybor.selectClip(klip, strona);
    EXPECT_EQ(model.edycja.cofalne(), cofalne);
    model.edycja.cofnij();
    EXPECT_EQ(model.lista(), po);
    // Where there was nothing to bring back, cofnij must not leave an undo step either.
    EXPECT_EQ(model.historia.mozeCofnac(), cofalne.has_value());
  }
}

TEST(Edycja, APauseGoesToTheSelectedSide) {
  ModelProbny model({{0, 10000}, {20000, 30000}});
  // At 3 frames a second a frame is 333.3 samples long, yet the pause comes out at 2000.
  model.nagranie.ustawSiatke(3);
  model.wybor.selectClip(0, Strona::koniec);
  EXPECT_TRUE(model.edycja.wstawCisze());
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 10000}, Seg{0, 2000, true}, Seg{20000, 30000}));
  EXPECT_EQ(model.wybor.selection(), 0);
  // 11 s lies within the pause, which can't be split. Nor does it have a cut to take out, so all
  // three pieces stay.
  EXPECT_FALSE(model.edycja.split(11));
  model.edycja.removeCut(1);
  EXPECT_EQ(model.segments().size(), 3);
}

TEST(Historia, KeepsTwoHundredStates) {
  ModelProbny model(std::vector<Seg>{{0, 100000}});
  // Each split adds a piece, which makes 206. Undo reaches back 200 steps, so the first five
  // splits, and with them six pieces, remain.
  for (int i = 1; i <= 205; ++i) ASSERT_TRUE(model.edycja.split(i * 0.2));
  const std::vector<Seg> po = model.lista();
  int cofniete = 0;
  for (; model.historia.mozeCofnac(); ++cofniete) model.historia.undo();
  EXPECT_EQ(cofniete, 200);
  EXPECT_EQ(model.segments().size(), 6);
  while (model.historia.mozePonowic()) model.historia.redo();
  EXPECT_EQ(model.lista(), po);
  model.historia.undo();
  // A new edit after an undo drops what could have been redone.
  model.edycja.killClip(0);
  EXPECT_FALSE(model.historia.mozePonowic());
  // What an edit doesn't touch isn't kept twice.
  EXPECT_EQ(model.historia.stosy().cofania.back().handMade.wersja(),
            model.montaz.stan().handMade.wersja());
}

TEST(Wybor, CtrlAndShiftSelectSeveral) {
  ModelProbny model({{0, 1000}, {2000, 3000}, {4000, 5000}, {6000, 7000}});
  Wybor& wybor = model.wybor;
  wybor.selectClip(3);
  wybor.przelacz(1);
  EXPECT_THAT(wybor.zaznaczone(), ElementsAre(1, 3));
  wybor.przelacz(3);
  // wielo is empty as soon as a single piece is left, while zaznaczone still names that one.
  // Toggling the last selected piece doesn't deselect it.
  EXPECT_THAT(wybor.zaznaczone(), ElementsAre(1));
  EXPECT_TRUE(wybor.wielo().empty());
  wybor.przelacz(1);  // itself
  EXPECT_THAT(wybor.zaznaczone(), ElementsAre(1));
  // Extends from piece 1, the one that was left selected, and includes both ends.
  wybor.zaznaczDo(3);
  EXPECT_THAT(wybor.zaznaczone(), ElementsAre(1, 2, 3));
  wybor.ustawPlayhead(2.5);
  EXPECT_EQ(wybor.selection(), 2);
  EXPECT_EQ(wybor.activeSide(), Strona::koniec);
}

// The piece that was held before stayed selected: the next deletion took it.
TEST(Wybor, AfterADeletionIsWhereItHappened) {
  ModelProbny model({{0, 1000}, {2000, 3000}, {4000, 5000}, {6000, 7000}, {8000, 9000}});
  model.wybor.selectClip(3, Strona::poczatek);
  model.wybor.przelacz(0);
  model.edycja.killSelected();
  EXPECT_EQ(model.wybor.selection(), 0);
  model.wybor.selectClip(2, Strona::poczatek);
  // Two pieces are left now, so the index 2 that was just selected no longer exists.
  model.edycja.killSelected();
  model.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::przywroc, 50, 60);
  EXPECT_EQ(model.wybor.selection(), 1);
}

TEST(Edycja, MovesOnlyPiecesThatAreThere) {
  ModelProbny model({{0, 1000}, {2000, 3000}, {4000, 5000}});
  EXPECT_EQ(model.edycja.przenies({3, 4}, 0), std::nullopt);
  // The index 7 is skipped and the target 9 ends up behind the last piece. The result is where the
  // moved piece now stands.
  EXPECT_EQ(model.edycja.przenies({0, 7}, 9), 2);
  EXPECT_THAT(model.lista(), ElementsAre(Seg{2000, 3000}, Seg{4000, 5000}, Seg{0, 1000}));
}

TEST(Sugestie, ProposeSilenceNearAnEdit) {
  // A word, 1.2 s of silence, a word.
  ModelProbny model({.fragmenty = {{0, 10000}}, .slowa = {{1, 4}, {5.2, 9}}, .cisze = {{4, 5.2}}});
  EXPECT_EQ(model.wybor.sugestia(), std::nullopt);
  // A single split at the start of the silence isn't enough. Once the second one closes it off,
  // the piece from 4000 to 5200 holds nothing but silence and is proposed.
  model.edycja.split(4);
  EXPECT_EQ(model.wybor.sugestia(), std::nullopt);
  model.edycja.split(5.2);
  ASSERT_TRUE(model.wybor.sugestia());
  EXPECT_EQ(model.wybor.sugestia()->indeks, 1);
  EXPECT_EQ(model.wybor.sugestia()->powod, Sugestia::cisza);
  EXPECT_EQ(model.wybor.selection(), 1);
  EXPECT_EQ(model.wybor.activeSide(), Strona::koniec);

  // Only the first call finds a proposal to withdraw. The piece stays selected, so the deletion
  // below still takes it.
  EXPECT_TRUE(model.wybor.anulujSugestie());
  EXPECT_FALSE(model.wybor.anulujSugestie());
  EXPECT_EQ(model.wybor.selection(), 1);
  model.edycja.killSelected();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 4000}, Seg{5200, 10000}));
}

}  // namespace
}  // namespace muravel::interfejs
