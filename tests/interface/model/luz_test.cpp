/*
 * Checks that edges fall on the film's frames and that slack widens the cuts without harming the
 * edit. Slack is worked out in the background, so the tests set it through ustaw(), which waits
 * for the result. Most of them note the edit, apply one or more slacks and compare, often ending
 * at 0, which must give back exactly the pieces from before. Setting a slack replaces the one in
 * force and doesn't add to it.
 */
#include "interface/model/luz.h"

#include "interface/bridge/wywolania.h"
#include "interface/model/dluga_rozmowa.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

TEST(Klatki, TakeEveryEdgeAlong) {
  MontazDto zapisany;
  zapisany.segments = {{100, 900}, {0, 10, true}, {20019, 99990}, {99990, 100000}};
  zapisany.handMade = {20019};
  ModelProbny model({.fragmenty = {{0, 1000}}, .montaz = zapisany});
  model.luz.ustawSiatke(25);  // a frame is 40 samples long
  model.luz.ustawSiatke(30);  // the first one stays
  // 100 is two and a half frames and goes up to 120, 900 goes to 920. A piece must keep at least
  // one frame: the pause of 10 samples grows to 40, and the last piece, whose start would round
  // onto its end at 100000, starts a frame earlier.
  EXPECT_THAT(model.lista(),
              ElementsAre(Seg{120, 920}, Seg{0, 40, true}, Seg{20000, 100000}, Seg{99960, 100000}));
  EXPECT_THAT(model.montaz.stan().handMade->lista(), ElementsAre(20000));
  // Aligning the edit isn't something the user did, so it must not become a step of undo.
  EXPECT_FALSE(model.historia.mozeCofnac());
}

TEST(Klatki, HoldForEditsFromBeforeTheyWereKnown) {
  ModelProbny model(std::vector<Seg>{{100, 9900}});
  model.edycja.split(5);
  model.luz.ustawSiatke(25);
  // The step was noted before the grid was known; its edges must have been aligned as well, or
  // undo would bring back 100 and 9900.
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{120, 9920}));
}

struct LuzTest : testing::Test {
  LuzTest() { uruchomRdzenProbny(); }

  // Letting the slider go starts the work, and its result arrives through the event loop. The loop
  // has to run until no progress is reported, or the checks would see the old edit.
  static void ustaw(ModelEdytora& model, double sekundy) {
    model.luz.ustawLuz(sekundy);
    model.luz.puscLuz();
    while (model.luz.postepLuzu()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
};

TEST_F(LuzTest, WidensCutsAndLeavesNoTraceWhenItIsTakenBack) {
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(30))));
  model.luz.ustawSiatke(25);
  model.edycja.killClip(4);
  model.wybor.ustawPlayhead(60);
  const auto material = *model.glowica.rawTime();
  const std::vector<Seg> bez = model.segments().lista();
  // Counts the joins whose confidence is known; moving edges by slack must not lose the link to
  // the analysis's cuts.
  const auto rozpoznane = [&] {
    int ile = 0;
    for (int i = 1; i < model.segments().size(); ++i)
      ile += model.kolory.pewnoscStyku(i).has_value();
    return ile;
  };
  const int styki = rozpoznane();

  for (const double luz : {0.1, 0.25, 0.0}) {
    SCOPED_TRACE(luz);
    ustaw(model, luz);
    EXPECT_EQ(model.montaz.stan().luzZastosowany, luz);
    EXPECT_EQ(rozpoznane(), styki);
    EXPECT_NEAR(*model.glowica.rawTime(), material, 0.001);
    for (int i = 0; i < model.segments().size(); ++i) {
      const Seg& seg = model.segments()[i];
      EXPECT_EQ(model.nagranie.doKlatki(seg.r0), seg.r0);
      EXPECT_EQ(model.nagranie.doKlatki(seg.r1), seg.r1);
      // Compared with the edit without slack, not with the round before: from 0.25 to 0.0 the
      // pieces shrink again. This needs the number of pieces to stay the same.
      EXPECT_LE(seg.r0, bez[static_cast<std::size_t>(i)].r0);
      EXPECT_GE(seg.r1, bez[static_cast<std::size_t>(i)].r1);
      // The slack of both sides together can't exceed what was cut, or the material between them
      // would play twice.
      if (i > 0) EXPECT_GE(seg.r0, model.segments()[i - 1].r1);
    }
  }
  EXPECT_EQ(model.segments().lista(), bez);

  // The last step went from 0.25 to 0.0, so undo has to restore the value of the slider along with
  // the pieces.
  model.historia.undo();  // the slider goes along
  EXPECT_EQ(model.luz.luz(), 0.25);
  EXPECT_NE(model.segments().lista(), bez);
}

// What was cut played again.
TEST_F(LuzTest, LeavesWhatSomebodyCut) {
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(30))));
  const auto przesun = [&](int klip, Strona strona, double ile) {
    model.historia.snapshot();
    model.granice.move(klip, strona, model.granice.boundary(klip, strona) + ile);
    model.granice.zakonczPrzesuwanie();
  };
  for (int i = 0; i < 10; ++i) {  // split, and one side dragged away; or both, one after the other
    // Each split adds a piece, so steps of three leave an untouched one between the pairs. The
    // gaps grow from 0.03 s; for odd i the other side adds 0.1 s, which makes 0.16 s at i = 1.
    const int klip = 3 * i;
    ASSERT_TRUE(model.edycja.split(model.segments().startKlipu(klip) + 1.5 + i * 0.02));
    przesun(klip + 1, Strona::poczatek, 0.03 * (i + 1));
    if (i % 2) przesun(klip, Strona::koniec, -0.1);
  }
  model.edycja.killClip(31);
  const std::vector<Seg> bez = model.segments().lista();
  const ZbiorProbek reczne = *model.montaz.stan().handMade;
  const auto& analiza = model.nagranie.analiza().segments;
  const Pokrycie zostalo{bez}, pierwotnie{std::vector<Seg>(analiza.begin(), analiza.end())};
  for (const double luz : {0.1, 0.25, 0.02, 0.0}) {
    ustaw(model, luz);
    // Within what the analysis kept, the amount that plays must not change, since whatever is
    // missing there was cut by hand. Slack may reach only into what the analysis itself had cut.
    for (const ZakresProbek& z : pierwotnie.zakresy())
      EXPECT_EQ(model.tekst.pokrycieMontazu().ile(z), zostalo.ile(z)) << luz;
    EXPECT_EQ(*model.montaz.stan().handMade, reczne);
  }
  EXPECT_EQ(model.segments().lista(), bez);
}

// They came back without it.
TEST_F(LuzTest, WordsThatWereCutBeforeComeBackWithTheirSlack) {
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(3))));
  ustaw(model, 0.1);
  const std::vector<Seg> zLuzem = model.segments().lista();
  // Goes back to the edit without slack, so that the words are cut first and the slack comes
  // after.
  model.historia.undo();
  for (const int slowo : {8, 14}) ASSERT_TRUE(model.edycjaTekstem.odwrocSlowa(slowo, slowo + 1));
  ustaw(model, 0.1);
  for (const int slowo : {8, 14}) ASSERT_TRUE(model.edycjaTekstem.odwrocSlowa(slowo, slowo + 1));
  EXPECT_EQ(model.segments().lista(), zLuzem);
}

// It reached from there into their neighbours, which counted as kept again.
TEST_F(LuzTest, WordsComeBackWithoutTheNeighboursThatWereCutWithThem) {
  // The slack is set either before or after the middle word returns; both orders must leave words
  // 3 and 5 cut.
  for (const bool najpierwLuz : {true, false}) {
    ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(3))));
    ASSERT_TRUE(model.edycjaTekstem.odwrocSlowa(3, 5));
    if (najpierwLuz) ustaw(model, 0.25);
    ASSERT_TRUE(model.edycjaTekstem.odwrocSlowa(4, 4));
    if (!najpierwLuz) ustaw(model, 0.25);
    for (int i = 0; i < 10; ++i)
      EXPECT_EQ(model.tekst.slowoZostaje(i), i != 3 && i != 5) << i << najpierwLuz;
  }
}

// The analysis's last edge would have moved just there, and took it back with the slack.
TEST_F(LuzTest, TheEndOfARecordingStaysWhenItCameBack) {
  ProjektOtwarty projekt = poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(3)));
  std::vector<Seg> segments(projekt.analiza.segments.begin(), projekt.analiza.segments.end());
  segments.back().r1 -= 4800;
  projekt.analiza.segments = segments;
  // Drops the saved edit, so that the model starts from the shortened segments.
  projekt.montaz.reset();
  ModelEdytora model(std::move(projekt));
  model.wybor.selectClip(model.segments().size() - 1, Strona::koniec);
  model.edycja.cofnij();
  const std::vector<Seg> bez = model.segments().lista();
  for (const double luz : {0.2, 0.0}) ustaw(model, luz);
  EXPECT_EQ(model.segments().lista(), bez);
}

// A pause stood in it: the slack of the cut that was there played twice.
TEST_F(LuzTest, LeavesWhatCameBack) {
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), dluga_rozmowa(3))));
  model.wybor.selectClip(1, Strona::poczatek);
  ASSERT_TRUE(model.edycja.wstawCisze());
  ASSERT_TRUE(model.edycjaTekstem.przywrocCiecie(model.tekst.cieciaWTekscie()[0]));
  ustaw(model, 0.1);
  // Adds up the length of the pieces without pauses. A sample that plays twice counts twice here
  // but once in the coverage, so the two agree only if nothing repeats.
  std::int64_t probek = 0;
  for (const Seg& seg : model.segments())
    if (!seg.cisza) probek += seg.r1 - seg.r0;
  EXPECT_EQ(model.tekst.pokrycieMontazu().ile({{0}, {model.nagranie.dlugosc()}}), probek);
}

// The file keeps the slack's edges in the order of their digits: half of the cuts lost their
// confidence, and review skipped them.
TEST_F(LuzTest, CutsKeepTheirConfidenceWhenTheProjectIsOpenedAgain) {
  const IdProjektu id = dluga_rozmowa(30);
  const auto pewnosci = [](const ModelEdytora& model) {
    std::vector<std::optional<double>> wynik;
    for (int i = 1; i < model.segments().size(); ++i) wynik.push_back(model.kolory.pewnoscStyku(i));
    return wynik;
  };
  ModelEdytora model(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), id)));
  ustaw(model, 0.1);
  ASSERT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  const ModelEdytora pozniej(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), id)));
  EXPECT_EQ(pewnosci(pozniej), pewnosci(model));
  // Two lists without a single confidence would be equal too, so each join is also required to
  // have one.
  EXPECT_THAT(pewnosci(pozniej), testing::Not(testing::Contains(std::nullopt)));
  EXPECT_EQ(pozniej.montaz.stan(), model.montaz.stan());
}

TEST_F(LuzTest, AfterAFailureTheEditStaysAndNothingIsTriedAgain) {
  int prob = 0;
  // Takes the place of the real calculation while it is in scope; it is declared before the model
  // and so outlives it.
  const Podstawa<funkcje::luz_przesuniecia> zepsuty(
      [&](IdProjektu, std::vector<Seg>, OpcjeLuzu) -> MapaLuzu {
        ++prob;
        throw Blad("no");
      });
  ModelProbny model({{0, 10000}, {20000, 30000}});
  ustaw(model, 0.1);
  // ustaw() returning at all shows that a failure ends the progress, and the count that the call
  // was made just once.
  EXPECT_EQ(prob, 1);
  EXPECT_EQ(model.montaz.stan().luzZastosowany, 0);
  EXPECT_FALSE(model.historia.mozeCofnac());
}

}  // namespace
}  // namespace muravel::interfejs
