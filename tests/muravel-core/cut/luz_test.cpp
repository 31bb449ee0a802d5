/*
 * Checks how edges of kept ranges move outwards into the sound that was cut away.
 * przesuniecia_luzu works out the moves under the rules it is given, and zastosuj_luz applies them
 * to the ranges. Its map holds two lists of old and new places, first for ends, then for starts.
 * Fixed examples show the single rules, and a random test runs both steps together and checks that
 * no sample is played twice.
 */
#include "cut/luz.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace muravel {
namespace {

// 48 kHz, ten seconds, every edge free.
ZasadyLuzu zasady(double luz) {
  // The slack is in seconds while edges are in samples, so 0.25 reaches 12000 samples here.
  return {.luz = luz,
          .czestotliwosc = 48000,
          .koniec_nagrania = {480000},
          .wolno_przesunac = [](Probka) { return true; },
          .wyrownaj = [](Probka probka) { return probka; }};
}

// The set is copied into the result, which outlives the argument.
auto stale(std::set<Probka> krawedzie) {
  return [=](Probka probka) { return !krawedzie.contains(probka); };
}

TEST(Luz, EdgesMoveIntoWhatWasRemoved) {
  // A gap of 0.3 s between two ranges; inserted silence is no part of the recording.
  const std::vector<Seg> segmenty{{48000, 96000}, {0, 480000, true}, {110400, 480000}};
  // The gap has 14400 samples, less than twice 12000, so both edges meet in its middle at 103200.
  // The first start has free room and moves the full 12000; the last end is already at the end of
  // the recording. A slack of 0.1 leaves a part of the gap unused.
  EXPECT_EQ(przesuniecia_luzu(segmenty, zasady(0.25)),
            (MapaLuzu{{{96000, 103200}}, {{48000, 36000}, {110400, 103200}}}));
  EXPECT_EQ(przesuniecia_luzu(segmenty, zasady(0.1)),
            (MapaLuzu{{{96000, 100800}}, {{48000, 43200}, {110400, 105600}}}));
  for (const double bez : {0.0, -1.0})
    EXPECT_EQ(przesuniecia_luzu(segmenty, zasady(bez)), MapaLuzu{});
  EXPECT_EQ(przesuniecia_luzu({}, zasady(1)), MapaLuzu{});
  EXPECT_EQ(przesuniecia_luzu(std::vector<Seg>{{0, 480000}}, zasady(1)), MapaLuzu{});

  auto z = zasady(0.25);
  z.wolno_przesunac = stale({{96000}, {48000}});
  // Next to an edge that stays, the other may use more than half of the gap: 110400 - 12000 =
  // 98400.
  EXPECT_EQ(przesuniecia_luzu(segmenty, z), (MapaLuzu{{}, {{110400, 98400}}}));
}

// The nearest frame may lie beyond the neighbouring edge: the sound there used to play twice, and
// an edge that the user had placed used to move.
TEST(Luz, AlignedEdgesStayInTheirGap) {
  auto z = zasady(0.25);
  z.koniec_nagrania = {101000};
  z.wyrownaj = [](Probka probka) { return Probka{(probka.nr + 9600) / 19200 * 19200}; };
  // Between them only 1000 samples, with a frame's start after both or before both.
  const std::vector<Seg> po{{0, 94000}, {95000, 100000}}, przed{{0, 97000}, {98000, 100000}};
  // The middle, 94500, aligns to 96000, beyond the next start, so the end stops at 95000. In the
  // other case 97500 aligns to 96000 as well, and the start stops at 97000.
  EXPECT_EQ(przesuniecia_luzu(po, z), (MapaLuzu{{{94000, 95000}}, {}}));
  EXPECT_EQ(przesuniecia_luzu(przed, z), (MapaLuzu{{}, {{98000, 97000}}}));
  z.wolno_przesunac = stale({{94000}, {98000}});
  EXPECT_EQ(przesuniecia_luzu(po, z), MapaLuzu{});
  EXPECT_EQ(przesuniecia_luzu(przed, z), MapaLuzu{});
}

TEST(Luz, AnchorsAreTakenWithinReach) {
  auto z = zasady(0.25);
  const std::vector<Seg> segmenty{{48000, 96000}, {192000, 480000}};
  const auto kotwica = [&](std::int64_t blizej) {
    // Offers a place `blizej` samples nearer to the edge than the target.
    z.dobierz_kotwice = [=](Probka od, Probka ku, Probka cel) {
      // For an end the target is the upper limit of its reach, for a start the lower one, so this
      // tells them apart.
      return std::optional(cel == ku ? ku - blizej : od + blizej);
    };
    return przesuniecia_luzu(segmenty, z);
  };
  EXPECT_EQ(kotwica(2000), (MapaLuzu{{{96000, 106000}}, {{48000, 38000}, {192000, 182000}}}));
  // An offer beyond the reach gives the plain slack, and one behind the edge leaves the edge where
  // it was.
  EXPECT_EQ(kotwica(-2000), przesuniecia_luzu(segmenty, zasady(0.25)));
  EXPECT_EQ(kotwica(50000), MapaLuzu{});
}

TEST(Luz, NoSoundPlaysTwiceAndPlacedEdgesStay) {
  std::mt19937 los(3);
  for (int proba = 0; proba < 2000; ++proba) {
    const std::int64_t dlugosc = 2000;
    std::vector<Seg> segmenty;
    std::set<Probka> polozone;
    // Ranges are 1 to 200 samples long with gaps of 0 to 149, so some of them touch and leave no
    // room at all.
    for (std::int64_t r1, r0 = los() % 100; (r1 = r0 + 1 + los() % 200) <= dlugosc;
         r0 = r1 + los() % 150) {
      segmenty.push_back({r0, r1});
      if (los() % 4 == 0) polozone.insert({los() % 2 ? r0 : r1});
    }
    // The neighbours of a range must be found by position, not by order in the list.
    std::shuffle(segmenty.begin(), segmenty.end(), los);

    const std::int64_t klatka = 1 + los() % 60;
    ZasadyLuzu z{
        .luz = static_cast<double>(los() % 100) / 1000,
        .czestotliwosc = 1000,
        .koniec_nagrania = {dlugosc},
        .wolno_przesunac = stale(polozone),
        .wyrownaj = [=](Probka p) { return Probka{(p.nr + klatka / 2) / klatka * klatka}; }};
    if (proba % 2)
      z.dobierz_kotwice = [&](Probka od, Probka, Probka) -> std::optional<Probka> {
        // About a third of the calls offer nothing; the others offer places from 20 before the
        // reach to 59 after its start, so some can't be used as they are. The cast comes first to
        // keep the subtraction signed.
        return los() % 3 ? std::optional(od + static_cast<std::int64_t>(los() % 80) - 20)
                         : std::nullopt;
      };

    const auto szersze = zastosuj_luz(przesuniecia_luzu(segmenty, z), segmenty);
    std::vector<int> razy(dlugosc);
    for (std::size_t i = 0; i < segmenty.size(); ++i) {
      const Seg &stary = segmenty[i], &nowy = szersze[i];
      ASSERT_TRUE(0 <= nowy.r0 && nowy.r0 <= stary.r0 && stary.r1 <= nowy.r1 && nowy.r1 <= dlugosc);
      ASSERT_TRUE(nowy.r0 == stary.r0 || !polozone.contains({stary.r0}));
      ASSERT_TRUE(nowy.r1 == stary.r1 || !polozone.contains({stary.r1}));
      // The counter is raised after it is compared, so a second range over the same sample finds 1
      // and fails.
      for (std::int64_t probka = nowy.r0; probka < nowy.r1; ++probka) ASSERT_EQ(razy[probka]++, 0);
    }
  }
}

TEST(Luz, TheMapMovesOnlyWhatItNames) {
  const std::vector<Seg> segmenty{{100, 200}, {100, 200, true}, {200, 200}, {300, 400}, {500, 510}};
  // Inserted silence and the empty range keep their edges though the map names 200. The last range
  // would become 530 to 520, so it stays as it was.
  EXPECT_EQ(zastosuj_luz({{{200, 250}, {510, 520}}, {{300, 280}, {500, 530}}}, segmenty),
            (std::vector<Seg>{{100, 250}, {100, 200, true}, {200, 200}, {280, 400}, {500, 510}}));
  EXPECT_EQ(zastosuj_luz({}, segmenty), segmenty);
}

}  // namespace
}  // namespace muravel
