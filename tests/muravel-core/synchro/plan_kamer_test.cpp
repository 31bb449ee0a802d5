/*
 * Checks the list of camera shots behind an edit. A shot holds only its start and its camera and
 * lasts until the next one starts, so a changed plan must stay in order, begin at 0 and have no
 * neighbours with the same camera. Changes give back a new plan, and hidden cameras are taken out
 * only in the plan that is shown or exported. The last tests write the plan into the edit's
 * optional fields and read it back.
 */
#include "synchro/plan_kamer.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

using Plan = std::vector<Ujecie>;

TEST(PlanKamer, ShotsAreOrderedAndDiffer) {
  EXPECT_EQ(uporzadkuj_ujecia({{4, 2}, {1, 2}, {2, 3}}), (Plan{{0, 2}, {2, 3}, {4, 2}}));
  // The shot at 2 merges into the one before, while two shots that both start at 3 stay, in the
  // order given.
  EXPECT_EQ(uporzadkuj_ujecia({{1, 0}, {2, 0}, {3, 1}, {3, 0}}), (Plan{{0, 0}, {3, 1}, {3, 0}}));
  EXPECT_EQ(uporzadkuj_ujecia({}), Plan{});
}

TEST(PlanKamer, ACameraIsSetForATimeForAShotOrFromNowOn) {
  const Plan plan{{0, 0}, {3, 1}, {6, 0}};
  EXPECT_EQ(plan_ustaw(plan, {2, 4}, 2), (Plan{{0, 0}, {2, 2}, {4, 1}, {6, 0}}));
  EXPECT_EQ(plan_ustaw(plan, {3, 6}, 2), (Plan{{0, 0}, {3, 2}, {6, 0}}));
  EXPECT_EQ(plan_ustaw(plan, {-1, 3.0000005}, 2), (Plan{{0, 2}, {3.0000005, 1}, {6, 0}}));
  // Camera 0 would have half a microsecond left before the cut at 3; instead of such a sliver,
  // camera 1 starts early.
  EXPECT_EQ(plan_ustaw(plan, {2, 2.9999995}, 2), (Plan{{0, 0}, {2, 2}, {2.9999995, 1}, {6, 0}}));
  EXPECT_EQ(plan_ustaw(plan, {2, 9}, 0), (Plan{{0, 0}}));
  EXPECT_EQ(plan_ustaw(plan, {4, 4}, 2), plan);
  EXPECT_EQ(plan_ustaw(plan, {-4, -2}, 2), plan);
  EXPECT_EQ(plan_ustaw({}, {2, 5}, 1), (Plan{{0, 1}}));

  EXPECT_EQ(plan_podmien(plan, 5.9, 2), (Plan{{0, 0}, {3, 2}, {6, 0}}));
  EXPECT_EQ(plan_podmien(plan, -1, 1), (Plan{{0, 1}, {6, 0}}));
  EXPECT_EQ(plan_podmien({}, 5, 1), (Plan{{0, 1}}));

  // A switch lasts until the next cut; here the shot at 6 has the same camera and merges.
  EXPECT_EQ(plan_przelacz(plan, 4, 0), (Plan{{0, 0}, {3, 1}, {4, 0}}));
  EXPECT_EQ(plan_przelacz(plan, 3, 2), (Plan{{0, 0}, {3, 2}, {6, 0}}));
  EXPECT_EQ(plan_przelacz(plan, 1, 0), plan);
  EXPECT_EQ(plan_przelacz({}, 4, 1), (Plan{{0, 1}}));
}

TEST(PlanKamer, HiddenCamerasGiveWay) {
  // A shot of a hidden camera goes to the wide camera if that is visible, else to the camera
  // before it, or for the first shot to the next visible one. In the results, -1 stands for no
  // camera.
  const Plan plan{{0, 0}, {3, 1}, {6, 0}, {8, 2}};
  const struct {
    const char* co;
    WidoczneKamery kamery;
    Plan wynik;
  } przypadki[] = {
      {"all are on", {.liczba_kamer = 3}, plan},
      {"the shot before lasts longer",
       {.liczba_kamer = 3, .kameryWylaczone = {1}},
       {{0, 0}, {8, 2}}},
      {"the first takes what comes", {.liczba_kamer = 3, .kameryWylaczone = {0}}, {{0, 1}, {8, 2}}},
      {"the wide camera comes first",
       {.liczba_kamer = 3, .kameryWylaczone = {0}, .kameraSzeroka = 2},
       {{0, 2}, {3, 1}, {6, 2}}},
      {"a hidden wide camera doesn't",
       {.liczba_kamer = 3, .kameryWylaczone = {0, 2}, .kameraSzeroka = 2},
       {{0, 1}}},
      {"solo beats off", {.liczba_kamer = 3, .kameryWylaczone = {1}, .kameraSolo = {1}}, {{0, 1}}},
      {"solo of a camera never planned", {.liczba_kamer = 4, .kameraSolo = {3}}, {{0, 3}}},
      {"solo of none that exists", {.liczba_kamer = 3, .kameraSolo = {7}}, {{0, -1}}},
      {"any number of them", {.liczba_kamer = 4'000'000'000, .kameraSolo = {-1}}, {{0, -1}}},
      {"all are off", {.liczba_kamer = 2, .kameryWylaczone = {0, 1}}, {{0, -1}}},
  };
  for (const auto& p : przypadki) EXPECT_EQ(plan_widoczny(plan, p.kamery), p.wynik) << p.co;
  EXPECT_EQ(plan_widoczny({}, {.liczba_kamer = 2, .kameryWylaczone = {0}}), Plan{});

  Montaz montaz{.kamery = plan, .kameraSzeroka = 2, .kameryWylaczone = {{0}}};
  EXPECT_EQ(plan_do_eksportu(montaz, 3), (Plan{{0, 2}, {3, 1}, {6, 2}}));
  montaz.kamery->clear();
  EXPECT_EQ(plan_do_eksportu(montaz, 3), std::nullopt);
}

TEST(PlanKamer, IsKeptInTheEdit) {
  const PlanKamer plan{.kamery = {{0, 1}, {2.5, -1}},
                       .kameraMikrofonu = {{1001, 0}, {1002, 1}},
                       .kameraSzeroka = 2,
                       .kameryWylaczone = {1, 3},
                       .zaMowca = false,
                       .planOdlozony = {{0, 0}}};
  Montaz montaz{.playhead = 7};
  plan_do_montazu(plan, montaz);
  EXPECT_EQ(plan_z_montazu(montaz), plan);

  Montaz nowy{.luz = 0.1};
  // Only the camera fields move: the new edit keeps its own luz and doesn't get the playhead.
  przenies_plan_kamer(montaz, nowy);
  EXPECT_EQ(plan_z_montazu(nowy), plan);
  EXPECT_EQ(nowy.playhead, 0);
  EXPECT_EQ(nowy.luz, 0.1);
}

TEST(PlanKamer, StoresSetsAndNoEmptyLists) {
  Montaz montaz;
  // The list is sorted without duplicates, and of two entries for microphone 5 the last wins.
  plan_do_montazu({.kameraMikrofonu = {{5, 1}, {5, 2}}, .kameryWylaczone = {3, 1, 3}}, montaz);
  EXPECT_EQ(montaz.kameryWylaczone, (std::vector{1, 3}));
  EXPECT_EQ(montaz.kameraSolo, std::nullopt);
  EXPECT_EQ(montaz.planOdlozony, std::nullopt);
  EXPECT_EQ(montaz.kameraMikrofonu, (std::map<std::string, std::int32_t>{{"5", 2}}));
}

TEST(PlanKamer, ReadsWhatOthersWrote) {
  EXPECT_EQ(plan_z_montazu({}), PlanKamer{.zaMowca = true});
  // Keys are numbers as text. A plus sign is accepted, but trailing letters, a lone sign or a
  // value beyond 32 bits drop the entry.
  const Montaz montaz{
      .kameraMikrofonu = {{{"+1002", 1}, {"10x2", 2}, {"-", 3}, {"99999999999", 4}}}};
  EXPECT_EQ(plan_z_montazu(montaz).kameraMikrofonu,
            (std::vector<std::pair<std::int32_t, std::int32_t>>{{1002, 1}}));
}

}  // namespace
}  // namespace muravel
