/*
 * Checks how the device for running models is chosen: first the rule on given times, then the
 * measuring with a made-up clock and cards, and last a real measurement through the client calls
 * where no card is found.
 */
#include "muravel-ffi/src/api/wykonanie.h"

#include <gmock/gmock.h>

#include "muravel-ffi/klient.h"

namespace muravel {
namespace {

using testing::ElementsAre;

TEST(DoborWykonania, ACardMustBeAQuarterFaster) {
  const auto wyniki = [](std::optional<double> cpu, std::optional<double> a, double b) {
    return std::vector<WynikDoboru>{
        {"cpu", "CPU", cpu, {}}, {"dml:0", "A", a, {}}, {"dml:2", "B", b, {}}};
  };
  // A card wins when it needs at most four fifths of the processor's time: against 10 s, 8 is
  // enough and 8.1 isn't. Of two equal cards the first wins, and one without a time is passed
  // over. With no time for the processor there is nothing to compare with, so it stays the choice.
  for (const auto& [zmierzone, wybor] : {
           std::pair(wyniki(10, 8.1, 9), "cpu"),
           {wyniki(10, 8, 8), "dml:0"},
           {wyniki(10, 8, 7.9), "dml:2"},
           {wyniki(10, {}, 8), "dml:2"},
           {wyniki({}, 1, 1), "cpu"},
           {{}, "cpu"},
       })
    EXPECT_EQ(api::wybierz_wykonanie(zmierzone), wybor);
}

TEST(DoborWykonania, MeasuresTheProcessorAndEveryStrongCard) {
  constexpr std::uint64_t gib = std::uint64_t{1} << 30;
  // The last number names the card in dml:3, not its position here. The card with 1 GiB is left
  // out of the measuring.
  const std::vector<KartaGraficzna> karty = {{"Slow", 8 * gib, 0xc000, 0},
                                             {"Small", gib, 0xc200, 1},
                                             {"Fast", 4 * gib, 0xc200, 3},
                                             {"Broken", 8 * gib, 0xc200, 4}};
  ustaw_karte_dml(7);
  // The function is told only the kind of device; which card is meant it learns from karta_dml(),
  // which must be set before it is called. A card that throws keeps its error in its result and
  // doesn't stop the others.
  const DoborWykonania dobor = api::pomiar_wykonania("parakeet", karty, [](Urzadzenie urzadzenie) {
    if (urzadzenie == Urzadzenie::procesor) return 5.0;
    if (karta_dml() == 4u) throw Blad("no driver");
    return karta_dml() == 3u ? 1.0 : 6.0;
  });
  EXPECT_EQ(dobor.wybor, "dml:3");
  EXPECT_THAT(dobor.wyniki,
              ElementsAre(WynikDoboru{"cpu", "CPU", 5, {}}, WynikDoboru{"dml:0", "Slow", 6, {}},
                          WynikDoboru{"dml:3", "Fast", 1, {}},
                          WynikDoboru{"dml:4", "Broken", {}, "no driver"}));
  // The fingerprint covers the card that wasn't measured too.
  EXPECT_EQ(dobor.odcisk, zlacz_odciski_kart(karty));
  EXPECT_EQ(ustaw_karte_dml({}), 7u);  // as it was before
}

TEST(DoborWykonania, TimesTheRecogniserThatIsThere) {
  EXPECT_EQ(zawolaj<funkcje::kart_do_pomiaru>(), 0u);
  EXPECT_EQ(zawolaj<funkcje::odcisk_kart>(), "");
  EXPECT_EQ(zawolaj<funkcje::co_mierzy>(), "whisper");
  const DoborWykonania dobor = zawolaj<funkcje::dobierz_wykonanie>();
  EXPECT_EQ(dobor.wybor, "cpu");
  EXPECT_EQ(dobor.co, "whisper");
  ASSERT_THAT(dobor.wyniki, testing::SizeIs(1));
  EXPECT_EQ(dobor.wyniki[0].blad, std::nullopt);
  EXPECT_GT(dobor.wyniki[0].sekundy, 0);
}

}  // namespace
}  // namespace muravel
