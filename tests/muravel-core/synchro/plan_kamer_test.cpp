#include "synchro/plan_kamer.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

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
  przenies_plan_kamer(montaz, nowy);
  EXPECT_EQ(plan_z_montazu(nowy), plan);
  EXPECT_EQ(nowy.playhead, 0);
  EXPECT_EQ(nowy.luz, 0.1);
}

TEST(PlanKamer, StoresSetsAndNoEmptyLists) {
  Montaz montaz;
  plan_do_montazu({.kameraMikrofonu = {{5, 1}, {5, 2}}, .kameryWylaczone = {3, 1, 3}}, montaz);
  EXPECT_EQ(montaz.kameryWylaczone, (std::vector{1, 3}));
  EXPECT_EQ(montaz.kameraSolo, std::nullopt);
  EXPECT_EQ(montaz.planOdlozony, std::nullopt);
  EXPECT_EQ(montaz.kameraMikrofonu, (std::map<std::string, std::int32_t>{{"5", 2}}));
}

TEST(PlanKamer, ReadsWhatOthersWrote) {
  EXPECT_EQ(plan_z_montazu({}), PlanKamer{.zaMowca = true});
  const Montaz montaz{
      .kameraMikrofonu = {{{"+1002", 1}, {"10x2", 2}, {"-", 3}, {"99999999999", 4}}}};
  EXPECT_EQ(plan_z_montazu(montaz).kameraMikrofonu,
            (std::vector<std::pair<std::int32_t, std::int32_t>>{{1002, 1}}));
}

}  // namespace
}  // namespace muravel
