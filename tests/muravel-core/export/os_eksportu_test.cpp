/*
 * Pins down how kept ranges of a recording become pieces on export timelines. Ranges first go
 * through segmenty_z_zakresow, which gives each its position. Then os_montazu splits them where
 * joined clips meet, or tnij_na_ujeciach splits them by a plan of shots and picks a camera for
 * each piece. Places are samples at 48000 a second, while shots and camera offsets are in seconds.
 */
#include "export/os_eksportu.h"

#include <gmock/gmock.h>

#include <cmath>

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

OsEksportu os(std::vector<Seg> segmenty) { return segmenty_z_zakresow(segmenty, 48000); }

Klip klip(const std::string& nazwa, std::int64_t r0, std::int64_t r1) {
  return {nazwa, {}, {}, r0, r1};
}

ElementOsi element(std::uint64_t indeks, std::int64_t wejscie, std::int64_t wyjscie,
                   std::int64_t pozycja) {
  return {{}, indeks, wejscie, wyjscie, pozycja};
}

TEST(OsEksportu, SegmentsKnowWhereTheyLand) {
  // The empty {7, 7} and the reversed {9, 3} drop out. The silence takes up room, so the next
  // range lands at 10 and the last at 10 + 100.
  const OsEksportu wynik = os({{0, 10, true}, {7, 7}, {100, 200}, {9, 3}, {50, 60}});
  EXPECT_THAT(wynik.odcinki,
              ElementsAre(OdcinekEksportu{0, 10, 0, true}, OdcinekEksportu{100, 200, 10, false},
                          OdcinekEksportu{50, 60, 110, false}));
  EXPECT_EQ(wynik.dlugosc, 120);
  EXPECT_THAT(os_montazu(wynik, {}, Pliki::osobno_na_klip),
              ElementsAre(ElementsAre(element(0, 100, 200, 10), element(0, 50, 60, 110))));
  // Silence is no piece of its own: alone, it leaves no timeline at all.
  EXPECT_THAT(os_montazu(os({{0, 10, true}}), {}, Pliki::jeden), IsEmpty());
}

TEST(OsEksportu, ClipsLieOnOneTimelineOrEachOnItsOwn) {
  const std::vector<Klip> klipy{klip("a", 0, 1000), klip("b", 1000, 3000), klip("c", 3000, 4000)};
  const OsEksportu wejscie = os({{800, 1200}, {0, 50, true}, {100, 200}});
  // 800 to 1200 crosses the border at 1000, so b gives 0 to 200 of its own time. The silence moves
  // the last piece from 400 to 450.
  EXPECT_THAT(os_montazu(wejscie, klipy, Pliki::jeden),
              ElementsAre(ElementsAre(element(0, 800, 1000, 0), element(1, 0, 200, 200),
                                      element(0, 100, 200, 450))));
  // Apart, the pieces of a close up without b and the silence between them, and the unused c gets
  // no timeline.
  EXPECT_THAT(os_montazu(wejscie, klipy, Pliki::osobno_na_klip),
              ElementsAre(ElementsAre(element(0, 800, 1000, 0), element(0, 100, 200, 200)),
                          ElementsAre(element(1, 0, 200, 0))));
}

TEST(OsEksportu, EveryChangeOfCameraCutsAtAFrame) {
  const OsEksportu wejscie = os({{0, 4800, true}, {0, 96000}});
  // 1.03 s lies nearest to frame 26 of 25 a second.
  EXPECT_THAT(
      tnij_na_ujeciach(wejscie, std::vector<Ujecie>{{1.03, 0}}, {}, 0),
      ElementsAre(ElementOsi{0, 0, 0, 49920, 4800}, ElementOsi{49920, 0, 49920, 96000, 54720}));
  // No camera leaves a gap.
  EXPECT_THAT(tnij_na_ujeciach(wejscie, std::vector<Ujecie>{{0.5, -1}, {1, 0}}, {}, NAN),
              ElementsAre(ElementOsi{48000, 0, 48000, 96000, 52800}));
  EXPECT_THAT(tnij_na_ujeciach(wejscie, {}, {}, 25), ElementsAre(ElementOsi{0, 0, 0, 96000, 4800}));
}

TEST(OsEksportu, ACameraShowsOnlyWhatItRecorded) {
  const OsEksportu wejscie = os({{48000, 96000}});
  const std::vector<Ujecie> druga{{0, 1}};
  const auto pokazane = [&](double off, double s, double trwanie, Zasieg zgodne = {0, 9}) {
    // A place in the camera's file is (place in the recording - off) / s.
    const std::vector<ZrodloEksportu> kamery{{}, {{}, {.trwanie = trwanie}, {off, s, zgodne}}};
    return tnij_na_ujeciach(wejscie, druga, kamery, 25);
  };
  // (1 + 1) / 2 = 1 s and (2 + 1) / 2 = 1.5 s, just the file's length. The piece keeps its 48000
  // samples whatever s is.
  EXPECT_THAT(pokazane(-1, 2, 1.5), ElementsAre(ElementOsi{48000, 1, 48000, 96000, 0}));
  EXPECT_THAT(pokazane(0.5, 1, 1.5), ElementsAre(ElementOsi{48000, 1, 24000, 72000, 0}));
  // A change from one part of a film to the next can't lie on both their edges.
  EXPECT_THAT(pokazane(1.01, 1, 0.97), ElementsAre(ElementOsi{48000, 1, -480, 47520, 0}));
  const auto glowna = ElementsAre(ElementOsi{48000, 0, 48000, 96000, 0});
  EXPECT_THAT(pokazane(1.1, 1, 10), glowna);
  EXPECT_THAT(pokazane(0, 1, 1.9), glowna);
  EXPECT_THAT(pokazane(0, 0, 10), glowna);
  EXPECT_THAT(pokazane(NAN, 1, 10), glowna);
  EXPECT_THAT(pokazane(0, 1, 10, {1.1, 9}), glowna);  // it was paused
  EXPECT_THAT(pokazane(0, 1, 10, {0, 1.9}), glowna);
}

TEST(OsEksportu, TheBestPictureHasPixelsThenFramesThenBits) {
  const auto obraz = [](std::uint32_t wysokosc, double klatek, std::optional<std::int64_t> bitow) {
    return std::optional(StrumienWideo{.klatek_na_sekunde = klatek,
                                       .szerokosc = 1920,
                                       .wysokosc = wysokosc,
                                       .przeplywnosc = bitow});
  };
  const auto najlepszy = [](std::vector<std::optional<StrumienWideo>> obrazy) {
    return najlepszy_obraz(obrazy);
  };
  EXPECT_EQ(najlepszy({{}, obraz(1080, 25, 9), obraz(1200, 24, {})}), 2U);
  EXPECT_EQ(najlepszy({obraz(1080, 25, 9), obraz(1080, 50, {})}), 1U);
  // A known bit rate beats an unknown one; on a full tie, below, the first wins.
  EXPECT_EQ(najlepszy({obraz(1080, 25, {}), obraz(1080, 25, 9)}), 1U);
  EXPECT_EQ(najlepszy({obraz(1080, 25, 9), obraz(1080, 25, 9)}), 0U);
  EXPECT_EQ(najlepszy({{}, {}}), std::nullopt);
}

}  // namespace
}  // namespace muravel
