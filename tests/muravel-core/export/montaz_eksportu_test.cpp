/*
 * Checks three answers drawn from a finished edit: the order in which its sources are listed, the
 * source whose picture the timeline takes after, and the stretches that run on unbroken.
 */
#include "export/montaz_eksportu.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

using testing::ElementsAre;

ZrodloEksportu zrodlo(std::optional<StrumienWideo> obraz = {}) {
  return {"/a.mov", {.dzwiek = {{}}, .obraz = std::move(obraz)}};
}

TEST(MontazEksportu, SourcesComeInTheOrderOfTheirFirstUse) {
  MontazEksportu montaz{.zrodla = {zrodlo(), zrodlo(), zrodlo(), zrodlo()},
                        .klipy = {{{}, 2, 0, 9, 0}, {{}, 1, 0, 9, 9}, {{}, 2, 9, 18, 18}}};
  EXPECT_THAT(kolejnosc_zrodel(montaz), ElementsAre(2, 1));
  montaz.zewnetrzne = {zrodlo()};  // then they are cameras, and each has a track
  // Used sources keep their order and the unused ones follow by index: 2, 1, then 0, 3.
  EXPECT_THAT(kolejnosc_zrodel(montaz), ElementsAre(2, 1, 0, 3));
}

TEST(MontazEksportu, TheTimelineLooksAsTheBestPictureThatItShows) {
  MontazEksportu montaz{.zrodla = {zrodlo(), zrodlo(StrumienWideo{.szerokosc = 1, .wysokosc = 1}),
                                   zrodlo(StrumienWideo{.szerokosc = 9, .wysokosc = 9})},
                        .klipy = {{{}, 0, 0, 9, 0}}};
  // Source 2 has the best picture, but no clip shows it, so it doesn't count here or below.
  EXPECT_EQ(zrodlo_odniesienia(montaz), 0U);
  montaz.klipy.push_back({{}, 1, 0, 9, 9});
  EXPECT_EQ(zrodlo_odniesienia(montaz), 1U);
}

TEST(MontazEksportu, AChangeOfCameraIsNoCut) {
  const MontazEksportu montaz{.klipy = {{0, 0, 0, 100, 0},
                                        {100, 1, 5030, 5180, 100},  // the second camera
                                        {250, 0, 250, 300, 400},    // after an inserted silence
                                        {400, 0, 400, 500, 450}}};  // after a cut
  // Clips join only where recording and timeline both run on: 100 + 150 makes 250. Then the
  // timeline jumps from 250 to 400, and later the recording from 300 to 400.
  EXPECT_THAT(odcinki_ciagle(montaz),
              ElementsAre(OdcinekCiagly{0, 250, 0}, OdcinekCiagly{250, 50, 400},
                          OdcinekCiagly{400, 100, 450}));
}

}  // namespace
}  // namespace muravel
