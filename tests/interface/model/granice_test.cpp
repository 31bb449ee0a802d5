/*
 * Moves the edges of pieces, by dragging or from anchor to anchor, and checks how far they go,
 * where they snap and what the history keeps. A drag follows a fixed order: snapshot, any number
 * of moves, then zakonczPrzesuwanie to keep it or odwolaj to break it off. Times given to move are
 * seconds of the source, while the playhead runs in edited time. The core's anchor queries are
 * replaced by functions of the fixture that answer from a list each test fills.
 */
#include "interface/model/granice.h"

#include "interface/model/projekt_probny.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;
using enum Wybor::Kierunek;

// The substitutes hold this and read kotwice at each query, so a test may fill the list after its
// model has been built. szukana keeps the last query, which lets a test see what the core was
// asked.
struct GraniceTest : testing::Test {
  GraniceTest() { uruchomRdzenProbny(); }

  // What the core answers: the anchors around, and the nearest one if the window reaches it.
  std::vector<Kotwica> kotwice;
  SzukanaKotwica szukana;
  const Podstawa<funkcje::kotwice_szczeble> szczeble{
      [this](IdProjektu, SzukaneSzczeble) { return kotwice; }};
  const Podstawa<funkcje::kotwica_najblizsza> najblizsza{
      [this](IdProjektu, SzukanaKotwica gdzie) -> std::optional<Kotwica> {
        szukana = gdzie;
        // The first anchor in the list that lies within the window is taken, so with several in
        // reach their order in kotwice decides.
        for (const Kotwica& k : kotwice)
          if (std::abs(k.czas - gdzie.czas) <= gdzie.okno) return k;
        return std::nullopt;
      }};
};

TEST_F(GraniceTest, AnEdgeGoesAsFarAsOtherMaterialAndNoPieceGetsTooShort) {
  struct Przypadek {
    int klip;
    Strona strona;
    double czas;
    Seg wynik;
  };
  // The last piece stands first in the source, and one is only 10 ms long.
  const std::vector<Seg> przed{{20000, 30000}, {40000, 40010}, {0, 500, true}, {5000, 10000}};
  // An end dragged to 99 s stops at 40000, where the next material begins, and a start dragged to
  // 0 stops at 10000, where the last piece ends: what counts is the order in the source, not in
  // the edit. Otherwise at least 50 ms remain. The piece of 10 ms is below that already; it can't
  // shrink but may grow, even by a single sample. A pause doesn't move at all.
  for (const auto& [klip, strona, czas, wynik] : {Przypadek{0, Strona::koniec, 99, {20000, 40000}},
                                                  {0, Strona::poczatek, 0, {10000, 30000}},
                                                  {0, Strona::koniec, 0, {20000, 20050}},
                                                  {0, Strona::poczatek, 50, {29950, 30000}},
                                                  {1, Strona::koniec, 200, {40000, 100000}},
                                                  // Once this gave a start before the recording's.
                                                  {1, Strona::poczatek, 40.005, {40000, 40010}},
                                                  {1, Strona::poczatek, 39.999, {39999, 40010}},
                                                  {2, Strona::koniec, 3, {0, 500, true}},
                                                  {3, Strona::poczatek, -7, {0, 10000}}}) {
    SCOPED_TRACE(testing::Message() << klip << " " << czas);
    ModelProbny model(przed);
    model.wybor.selectClip(klip, strona);
    model.historia.snapshot();
    model.granice.move(klip, strona, czas);
    model.granice.zakonczPrzesuwanie();
    EXPECT_EQ(model.segments()[klip], wynik);
    // A drag that ended where it began leaves no undo step, and the undo below then has nothing to
    // do.
    EXPECT_EQ(model.historia.mozeCofnac(), wynik != przed[static_cast<std::size_t>(klip)]);
    model.historia.undo();
    EXPECT_EQ(model.lista(), przed);
  }
}

TEST_F(GraniceTest, TheShortestPieceIsOfWholeFrames) {
  ModelProbny model({{0, 10000}, {20000, 30000}});
  model.luz.ustawSiatke(25);  // a frame is 40 samples long
  model.historia.snapshot();
  // 50 ms would be one and a quarter frames, so two whole ones remain, 80 samples, on whichever
  // side is dragged.
  model.granice.move(0, Strona::koniec, 0);
  model.granice.move(1, Strona::poczatek, 50);
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 80}, Seg{29920, 30000}));
}

TEST_F(GraniceTest, AnEdgeBackInItsPlaceIsTheAnalysissAgain) {
  ModelProbny model({{0, 10000}, {20000, 30000}});
  const auto reczne = [&] { return model.montaz.stan().handMade->lista(); };
  model.historia.snapshot();
  model.granice.move(0, Strona::koniec, 9);
  EXPECT_THAT(reczne(), ElementsAre(9000));
  // The mark for 9000 is replaced, not joined by a second one: one edge has one mark, however
  // often it moves.
  model.granice.move(0, Strona::koniec, 9.001);
  EXPECT_THAT(reczne(), ElementsAre(9001));
  model.granice.move(0, Strona::koniec, 10);
  EXPECT_THAT(reczne(), ElementsAre());
}

TEST_F(GraniceTest, ADragLeavesThePlayheadOnItsMaterial) {
  ModelProbny model({{0, 10000}, {20000, 30000}});
  model.wybor.ustawPlayhead(15);
  model.historia.snapshot();
  // 15 s is 5 s into the second piece, and with the first one ending at 12 s that is 17. The way
  // there through 3 s must not shift it, and the three moves make one step.
  for (const double czas : {8.0, 3.0, 12.0}) model.granice.move(0, Strona::koniec, czas);
  model.granice.zakonczPrzesuwanie();
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 17);
  EXPECT_EQ(model.historia.stosy().cofania.size(), 1u);
}

// Breaking off a drag that hadn't changed anything once undid the edit before it.
TEST_F(GraniceTest, ABrokenOffDragLeavesNoTrace) {
  for (const bool ruszono : {true, false}) {
    SCOPED_TRACE(ruszono);
    ModelProbny model({{0, 10000}, {20000, 30000}});
    // Two splits and an undo leave one step to undo and one to redo. Both must survive the drag,
    // even though snapshot was called.
    model.edycja.split(15);
    model.edycja.split(5);
    model.historia.undo();
    const std::vector<Seg> przed = model.lista();
    model.wybor.ustawPlayhead(12);
    model.historia.snapshot();
    if (ruszono) model.granice.move(0, Strona::koniec, 3);
    model.historia.odwolaj();
    EXPECT_EQ(model.lista(), przed);
    EXPECT_EQ(model.glowica.playhead(), 12);
    EXPECT_EQ(model.historia.stosy().cofania.size(), 1u);
    EXPECT_TRUE(model.historia.mozePonowic());
  }
}

TEST_F(GraniceTest, UndoOrAnEditEndsADrag) {
  ModelProbny model({{0, 10000}, {20000, 30000}, {40000, 50000}});
  const std::vector<Seg> przed = model.lista();
  // Calls wTrakcie between two moves of the same drag. The second move must do nothing, as its
  // index and its snapshot belong to a state that is gone.
  const auto ciagnij = [&](auto&& wTrakcie) {
    model.historia.snapshot();
    model.granice.move(1, Strona::koniec, 28);
    wTrakcie();
    model.granice.move(1, Strona::koniec, 23);
    model.granice.zakonczPrzesuwanie();
  };
  ciagnij([&] { model.historia.undo(); });
  EXPECT_EQ(model.lista(), przed);
  // Redo leads to 28000, which the drag had reached when undo ended it, not to 23000.
  model.historia.redo();
  EXPECT_EQ(model.segments()[1], (Seg{20000, 28000}));
  model.historia.undo();

  ciagnij([&] { model.edycja.killClip(0); });  // now another piece has that index
  EXPECT_THAT(model.lista(), ElementsAre(Seg{20000, 28000}, Seg{40000, 50000}));
  // Two steps: the deletion, then the part of the drag that came before it.
  model.historia.undo();
  model.historia.undo();
  EXPECT_EQ(model.lista(), przed);
}

TEST_F(GraniceTest, StepsFromAnchorToAnchor) {
  ModelProbny model({{10000, 20000}, {30000, 40000}});
  // With 10 frames a second a frame lasts 0.1 s, so the anchors at 19.97 and 20.03 are both too
  // close to the edge at 20 s.
  model.nagranie.ustawSiatke(10);
  kotwice = {{.czas = 18.5}, {.czas = 19.97}, {.czas = 20.03}, {.czas = 21}, {.czas = 31}};
  model.wybor.selectClip(0, Strona::koniec);
  // What lies on the edge's own frame is no step.
  EXPECT_EQ(model.granice.nextRung(0, Strona::koniec, dalej)->czas, 21);
  EXPECT_EQ(model.granice.nextRung(0, Strona::koniec, wstecz)->czas, 18.5);
  EXPECT_TRUE(model.granice.stepBoundary(Strona::koniec, dalej));
  EXPECT_EQ(model.segments()[0].r1, 21000);
  EXPECT_FALSE(model.granice.stepBoundary(Strona::koniec, dalej));  // 31 s is another piece's
  EXPECT_EQ(model.historia.liczniki.ruchyGranic, 1);
}

TEST_F(GraniceTest, SnapsToThePlayheadOrToAnAnchor) {
  ModelProbny model(std::vector<Seg>{{0, 100000}});
  const Granice& granice = model.granice;
  kotwice = {{.czas = 10.005}, {.czas = 20.2}};
  EXPECT_EQ(granice.snapped(10, {.okno = 0.02}), 10.005);
  // The playhead wins although the anchor is nearer, 5 ms against 10.
  EXPECT_EQ(granice.snapped(10, {.okno = 0.02, .glowica = 10.01}), 10.01);
  EXPECT_EQ(granice.snapped(20, {.okno = 0.02}), 20);
  // 20.2 is out of reach for a window of 0.02. With skok and a side given, the core is asked with
  // a window of 0.25 instead, by kind and for that side.
  EXPECT_EQ(granice.snapped(20, {.okno = 0.02, .skok = -4, .strona = Strona::koniec}), 20.2);
  EXPECT_EQ(szukana.okno, 0.25);
  EXPECT_TRUE(szukana.wg_rodzaju);
  EXPECT_EQ(szukana.strona, 1);

  model.wybor.ustawPlayhead(50);
  EXPECT_EQ(granice.ostrzeNa(49, 7).x, 50);
  EXPECT_NEAR(granice.ostrzeNa(10, 400).x, 10.005, 1e-9);
  // Switches off the pull of anchors and playhead alike, even where both lie within the window.
  model.granice.ustawPrzyciaganie(false);
  EXPECT_EQ(granice.ostrzeNa(10, 3).x, 10);
  EXPECT_EQ(granice.snapped(10, {.okno = 1, .glowica = 10.01}), 10);
}

TEST_F(GraniceTest, AFailureOfTheCoreLeavesTheTimeAlone) {
  // Takes the place of the fixture's substitute while it lives. The exception must not get out of
  // snapped, which returns the time it was given.
  const Podstawa<funkcje::kotwica_najblizsza> zepsuta(
      [](IdProjektu, SzukanaKotwica) -> std::optional<Kotwica> { throw Blad("no project"); });
  ModelProbny model(std::vector<Seg>{{0, 100000}});
  EXPECT_EQ(model.granice.snapped(10, {.okno = 1}), 10);
}

TEST_F(GraniceTest, AnchorsSpeakToTheUser) {
  ustawJezyk("en");
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 1000}}});
  // The words are put in before the model is built from the project. The dash between them has no
  // letters, and the cue for the end of "Hello," skips it: "Hello w…".
  projekt.analiza.words = {{"Hello,", 1, 2}, {"—", 2, 2.1}, {"world", 3, 4}};
  const ModelEdytora model(projekt);
  struct Przypadek {
    Kotwica kotwica;
    QString etykieta, poczatek;
  };
  // An anchor 4 ms after the start of a word still belongs to it. At 2.5 s the cue is the next
  // word, at 9 s there is none left. An anchor without a word gets the general text, and an
  // unknown kind is called "model".
  for (const auto& [kotwica, oczekiwana, poczatek] :
       {Przypadek{{2, "wordEnd", "", "Hello,"}, "end of “Hello,”", "Hello w…"},
        {{3.004, "word", "", "world"}, "start of “world”", "world…"},
        {{3, "word", "", {}}, "start of word", "world…"},
        {{2.5, "onset", "", {}}, "speech onset", "world…"},
        {{9, "silence", "", {}}, "end of silence", ""},
        {{2, "audioLoud", "", "Hello,"}, "loud sound", ""},
        {{2, "something", "", {}}, "model", ""}}) {
    EXPECT_EQ(etykieta(kotwica).toStdString(), oczekiwana.toStdString());
    EXPECT_EQ(model.granice.cueKotwicy(kotwica).toStdString(), poczatek.toStdString());
  }
}

}  // namespace
}  // namespace muravel::interfejs
