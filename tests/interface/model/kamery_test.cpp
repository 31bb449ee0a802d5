/*
 * Checks which camera is shown when: the plan the core counts from the speakers, what is chosen by
 * hand, and the files' own limits. A plan is a list of shots, each lasting until the next begins.
 * Loading the cameras starts the count, whose result arrives later through the event loop, so a
 * test can act between the two by calling wczytajKamery and policz itself. The model has one piece
 * that covers the whole recording, so edited time and source time are the same here.
 */
#include "interface/model/kamery.h"

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel {

// GoogleTest finds PrintTo by the namespace of the argument's type, so it stands in muravel and
// not in the unnamed namespace below.
void PrintTo(const Ujecie& u, std::ostream* gdzie) { *gdzie << u.od << "s: " << u.kamera; }

namespace interfejs {
namespace {

using testing::ElementsAre;
using Plan = std::vector<UjecieDto>;

// Three cameras; the core finds that the speaker changes at 10 and 20 s.
struct KameryTest : testing::Test {
  KameryTest() { uruchomRdzenProbny(); }

  std::vector<KameraInfo> pliki{{.numer = 0, .sciezka = "a.mp4"},
                                {.numer = 1, .sciezka = "b.mp4"},
                                {.numer = 2, .sciezka = "c.mp4"}};
  Plan program{{0, 0}, {10, 1}, {20, 0}};
  int policzone = 0;
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return true; }};
  const Podstawa<funkcje::kamery_projektu> kamery{[this](IdProjektu) { return pliki; }};
  const Podstawa<funkcje::policz_za_mowca> zaMowca{[this](IdProjektu, PlanKamerDto plan) {
    ++policzone;
    plan.kamery = program;
    plan.kameraMikrofonu = {{1, 0}, {2, 1}};
    return ZaMowcaDto{plan, {{0.5F, 1}}, 0.05};
  }};

  ModelProbny model{std::vector<Seg>{{0, 100000}}};
  Kamery& k = model.kamery;

  void wczytaj() {
    poczekaj(k.wczytajKamery());
    policz();
  }
  // Returns at once if nothing is being counted. Otherwise it has to run the event loop, or the
  // result would never be taken in.
  void policz() {
    while (k.liczyProgram()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
};

TEST_F(KameryTest, TheFirstPlanFollowsTheSpeakerWithoutAnEdit) {
  model.edycja.split(50);  // while the cameras load
  wczytaj();
  EXPECT_EQ(k.planPokazany(), program);
  EXPECT_EQ(k.kameraW(15), 1);
  // The values are 0.05 s apart: 0.06 s falls on the second, which is 1, and 0.1 s lies past the
  // last one and gives 0.
  EXPECT_EQ(k.kameraMowi(0, 0.06), 1);
  EXPECT_EQ(k.kameraMowi(0, 0.1), 0);
  model.historia.undo();
  EXPECT_FALSE(model.historia.mozeCofnac());
  EXPECT_EQ(k.planPokazany(), program);  // the plan is no part of that edit
}

// The timeline then outlined the first camera everywhere, as if somebody had asked for it.
TEST_F(KameryTest, UndoLeadsBackToThePlanThatWasMadeMeanwhile) {
  poczekaj(k.wczytajKamery());
  // Chosen while the count still runs. Its result has to become the plan beneath this choice, so
  // that undo finds it there.
  k.wybierzKamere(2);
  policz();
  model.historia.undo();
  EXPECT_EQ(k.planPokazany(), program);
  EXPECT_EQ(k.ujecia(), program);
}

TEST_F(KameryTest, AKeySwitchesTheShotOrFromThePlayheadOn) {
  wczytaj();
  model.wybor.ustawPlayhead(12);
  k.wybierzKamere(2);
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 0}, UjecieDto{10, 2}, UjecieDto{20, 0}));
  EXPECT_TRUE(k.planZmienionyReka());
  // There are only cameras 0 to 2, so this makes no step. The two on the stack are the choice of
  // camera 2 and the return to the program's plan.
  k.wybierzKamere(3);
  k.przywrocPlanProgramu();
  EXPECT_FALSE(k.planZmienionyReka());
  EXPECT_EQ(model.historia.stosy().cofania.size(), 2u);
  model.historia.undo();
  EXPECT_EQ(k.kameraPodGlowica(), 2);
}

TEST_F(KameryTest, FollowingTheSpeakerGoesOffAndOn) {
  wczytaj();
  k.przelaczZaMowca();
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 0}));
  k.przelaczZaMowca();
  EXPECT_EQ(k.planPokazany(), program);
  // Switching it on again uses the plan that was counted before.
  EXPECT_EQ(policzone, 1);
  model.historia.undo();
  EXPECT_FALSE(k.zaMowca());
}

TEST_F(KameryTest, HiddenCamerasGiveWay) {
  wczytaj();
  k.przelaczWylaczenieKamery(1);
  // Camera 0 takes over from 10 to 20 s, and as it is shown before and after as well, the three
  // shots become one.
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 0}));
  k.przelaczSoloKamery(1);  // clears that it is off
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 1}));
  EXPECT_THAT(k.doZapisu()->kameraSolo, ElementsAre(1));
  k.przelaczSoloKamery(1);
  // Solo had cleared the mark on camera 1, so each of these calls switches a camera off, and
  // nothing is left to show.
  for (int i = 0; i < 3; ++i) k.przelaczWylaczenieKamery(i);
  EXPECT_TRUE(k.czernKamer());
}

TEST_F(KameryTest, WhereAFileHasNoPictureTheMainOneStandsIn) {
  // The file covers 12 to 15 s, so of the shot from 10 to 20 s just that part remains.
  pliki[1].off = 12;
  pliki[1].trwanie = 3;
  wczytaj();
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 0}, UjecieDto{12, 1}, UjecieDto{15, 0}));
  // The stretch from 11 to 14 s becomes one second of the main file and two of b.mp4, which is
  // read from its own beginning because it starts at 12 s.
  EXPECT_THAT(k.kawalkiKamer({11000, 14000}, "main.mp4"),
              ElementsAre(Kamery::Kawalek{"main.mp4", 11, 1}, Kamery::Kawalek{"b.mp4", 0, 2}));
}

// The main picture flashed up wherever a camera had begun a new file.
TEST_F(KameryTest, FilesThatFollowEachOtherLeaveNoGap) {
  // 2 ms lie between the two files, right at the change of shot. That is too little for the main
  // picture to step in.
  pliki[1].trwanie = 14.999;
  pliki[2].off = 15.001;
  program = {{0, 1}, {15, 2}};
  wczytaj();
  EXPECT_EQ(k.planPokazany(), program);
}

// It was shown with what was said later.
TEST_F(KameryTest, ACameraThatWasPausedIsShownWhereItIsInSync) {
  pliki[1].sciezkaDzwieku = 1001;
  const Podstawa<funkcje::zgodne_nagrania> zgodne{[](IdProjektu) {
    return std::vector{std::pair(1000, Zasieg{0, 5}), std::pair(1001, Zasieg{12, 15})};
  }};
  wczytaj();
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 0}, UjecieDto{12, 1}, UjecieDto{15, 0}));
}

TEST_F(KameryTest, AMicrophonesChoiceMakesANewPlanUnlessSomebodyEditedMeanwhile) {
  wczytaj();
  program = {{0, 2}};
  k.ustawMikrofonKamery(1, 2);
  // Comes while the count for the line before still runs. One count from loading, one for the
  // first choice and one more afterwards make three.
  k.ustawMikrofonKamery(2, 2);  // counted once more, not twice
  policz();
  EXPECT_EQ(policzone, 3);
  EXPECT_EQ(k.planPokazany(), program);
  // The core's answer brings other microphones for both cameras each time; what was chosen by hand
  // stands.
  EXPECT_THAT(k.doZapisu()->kameraMikrofonu, ElementsAre(std::pair(1, 2), std::pair(2, 2)));

  program = {{0, 0}};
  k.ustawKamereSzeroka(1);
  // The count for the wide camera is under way, and its result must not replace this choice.
  k.wybierzKamere(1);
  policz();
  EXPECT_THAT(k.planPokazany(), ElementsAre(UjecieDto{0, 1}));
  EXPECT_TRUE(k.planZmienionyReka());
}

// Marking the wide shot threw away every camera that somebody had chosen.
TEST_F(KameryTest, ChoicesMadeByHandOutliveANewPlan) {
  program = {{0, 0}, {10, 1}, {20, 0}, {30, 1}};
  wczytaj();
  model.wybor.ustawPlayhead(12);
  k.wybierzKamere(2);
  // The shot from 10 to 20 s was chosen by hand and is laid over the new plan. Of camera 1 that
  // would leave 9 to 10 and 20 to 20.5 s; both go to camera 2, which therefore runs from 0 to 20.5
  // s.
  program = {
      {0, 2}, {9, 1}, {20.5, 0}, {25, 2}, {30, 1}};  // the remains at 9 and 20 s are no shots
  k.ustawKamereSzeroka(2);
  policz();
  EXPECT_THAT(k.planPokazany(),
              ElementsAre(UjecieDto{0, 2}, UjecieDto{20.5, 0}, UjecieDto{25, 2}, UjecieDto{30, 1}));
  model.historia.undo();
  EXPECT_THAT(k.planPokazany(),
              ElementsAre(UjecieDto{0, 0}, UjecieDto{10, 2}, UjecieDto{20, 0}, UjecieDto{30, 1}));
}

TEST_F(KameryTest, ADeletedStretchShowsTheNextCamera) {
  wczytaj();
  k.kliknijObraz(1, 5, Kamery::Zaznacz::tylko);  // another camera is shown there
  EXPECT_TRUE(model.wybor.obraz().empty());
  k.kliknijObraz(1, 15, Kamery::Zaznacz::tylko);
  k.kliknijObraz(0, 30, Kamery::Zaznacz::dodaj);
  EXPECT_THAT(model.wybor.obraz(), ElementsAre(Zasieg{10, 20}, Zasieg{20, 100}));
  model.usunKlawiszem();
  // Each stretch goes to the camera after its own, 1 to 2 and 0 to 1. The shot at 100 s ends the
  // second one and returns to camera 0.
  EXPECT_THAT(k.planPokazany(),
              ElementsAre(UjecieDto{0, 0}, UjecieDto{10, 2}, UjecieDto{20, 1}, UjecieDto{100, 0}));
}

// A camera without a picture there changed nothing, however often it was chosen.
TEST_F(KameryTest, ADeletedStretchSkipsCamerasThatStartLater) {
  pliki[1].off = 60;
  program = {{0, 0}};
  wczytaj();
  k.kliknijObraz(0, 5, Kamery::Zaznacz::tylko);
  model.usunKlawiszem();
  // Camera 1 would be next but has no picture before 60 s, so the whole stretch goes to camera 2.
  EXPECT_EQ(k.kameraW(50), 2);
}

TEST_F(KameryTest, UndoLeadsBackToTheCoresPlan) {
  poczekaj(k.wczytajKamery());
  k.wybierzKamere(2);  // while the core still counts
  EXPECT_EQ(k.kameraW(15), 2);
  k.wybierzKamere(2);  // no change, no step
  model.historia.undo();
  EXPECT_FALSE(model.historia.mozeCofnac());
  // The count isn't done, so undo leads to camera 0 for now. Once it is, its plan appears and
  // doesn't count as changed by hand.
  EXPECT_EQ(k.kameraW(15), 0);
  policz();
  EXPECT_EQ(k.planPokazany(), program);
  EXPECT_EQ(k.doZapisu()->kamery, program);
  EXPECT_FALSE(k.planZmienionyReka());
}

TEST_F(KameryTest, WithOneCameraNothingHappens) {
  pliki.resize(1);
  wczytaj();
  k.wybierzKamere(0);
  k.przelaczZaMowca();
  k.przelaczSoloKamery(0);
  // There is no plan to choose from, so none is saved and the core isn't even asked to count.
  EXPECT_EQ(k.doZapisu(), std::nullopt);
  EXPECT_FALSE(model.historia.mozeCofnac());
  EXPECT_EQ(policzone, 0);
}

TEST_F(KameryTest, TracksAreLanesExceptTheOneThatWasCut) {
  const Podstawa<funkcje::sciezki_projektu> sciezki([](IdProjektu) {
    return std::vector<SciezkaInfo>{{.trackID = 3, .doAnalizy = true},
                                    {.trackID = 5, .sampleRate = 8000, .mute = true, .solo = true},
                                    {.trackID = 7, .ukryta = true}};
  });
  poczekaj(model.sciezki.wczytajSciezki());
  const auto& wszystkie = model.sciezki.wszystkie();
  EXPECT_EQ(model.sciezki.sciezkaMontazu(), &wszystkie[0]);
  EXPECT_THAT(model.sciezki.sciezkiWidoczne(), ElementsAre(&wszystkie[1]));
  EXPECT_THAT(model.sciezki.sciezkiUkryte(), ElementsAre(&wszystkie[2]));
  // Track 5 is muted and solo at once, and solo wins. It also silences track 3, which isn't muted
  // itself.
  EXPECT_TRUE(model.sciezki.slyszalna(wszystkie[1]));
  EXPECT_FALSE(model.sciezki.slyszalna(wszystkie[0]));
  EXPECT_EQ(wszystkie[1].peaksRate, 8000);

  const Podstawa<funkcje::sciezki_projektu> brak(
      [](IdProjektu) -> std::vector<SciezkaInfo> { throw Blad("gone"); });
  EXPECT_ANY_THROW(poczekaj(model.sciezki.wczytajSciezki()));
  // wszystkie is a reference to the model's own list, so this shows that a failed reload leaves
  // the loaded tracks in place.
  EXPECT_EQ(wszystkie.size(), 3u);
}

}  // namespace
}  // namespace interfejs
}  // namespace muravel
