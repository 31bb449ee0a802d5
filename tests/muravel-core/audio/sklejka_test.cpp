/*
 * Plays a list of source ranges and silences as one continuous sound, with fades that hide the
 * joins. The tests build sources in memory whose values make a changed frame easy to spot, then
 * compare lengths, fades, and the mapping between places in the edit and in the source. Constant
 * levels show the exact length of a fade, while a moving signal shows clicks and differences
 * between ways of reading. A counting source also checks that reading block by block goes forward
 * without going back at each cut.
 */
#include "audio/sklejka.h"

#include <gmock/gmock.h>

#include <cmath>

#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using SkokWstecz = Sklejka::SkokWstecz;

constexpr std::int64_t s = 48000;  // samples of a second

// Two seconds, each with a constant value.
DzwiekWPamieci dwa_poziomy(float pierwszy, float drugi) {
  std::vector<float> probki(2 * s, pierwszy);
  std::fill(probki.begin() + s, probki.end(), drugi);
  return DzwiekWPamieci({{probki}, s});
}

std::vector<float> calosc(Sklejka& sklejka) { return sklejka.czytaj(0, sklejka.ramek())[0]; }

// How many of the range's frames aren't the source's own.
std::int64_t zmienione(std::span<const float> probki, float zrodlo) {
  return std::ranges::count_if(probki, [&](float x) { return x != zrodlo; });
}

// The first rows fit 1.25 ms for each decibel of difference, held between 8 and 40 ms: a ratio of
// 10 is 20 dB, so 25 ms or 1200 frames. The fade is further limited by the number of frames cut
// out and by half of the new range. A length of 1 means a plain join.
TEST(Sklejka, TheCrossfadeGrowsWithTheLevelDifferenceAndFitsTheCut) {
  struct {
    float przed, po;
    Seg pierwszy, drugi;
    std::int64_t ramek;
  } przypadki[] = {
      {0.5, -0.5, {0, s / 2}, {s, 2 * s}, 384},      // the same level: 8 ms
      {0.5, 0.05F, {0, s / 2}, {s, 2 * s}, 1200},    // 20 dB: 25 ms
      {0.5, 0.0125F, {0, s / 2}, {s, 2 * s}, 1920},  // 32 dB: 40 ms
      {0.5, 0.0001F, {0, s / 2}, {s, 2 * s}, 1920},
      {0.5, -0.5, {0, s - 3}, {s, 2 * s}, 3},     // only 3 frames were cut out
      {0.5, -0.5, {0, s / 2}, {s, s + 100}, 50},  // half of the new range
      {0.5, -0.5, {0, s - 1}, {s, 2 * s}, 1},     // too short to fade
      {0.5, -0.5, {0, s}, {s, 2 * s}, 1},         // nothing was cut out
      {0.5, -0.5, {s / 2, s}, {0, s / 2}, 1},     // a jump back
  };
  for (const auto& [przed, po, pierwszy, drugi, ramek] : przypadki) {
    DzwiekWPamieci zrodlo = dwa_poziomy(przed, po);
    Sklejka sklejka(zrodlo, {pierwszy, drugi});
    const std::vector<float> probki = calosc(sklejka);
    const std::int64_t styk = pierwszy.r1 - pierwszy.r0;
    ASSERT_EQ(probki.size(), styk + drugi.r1 - drugi.r0);
    // The fade lies wholly in the new range and mixes in frames that followed the old one in the
    // source. That is why it can't be longer than the cut, and why the edit's length stays the sum
    // of its ranges.
    EXPECT_EQ(zmienione(std::span(probki).first(styk), przed), 0);
    // The last frame of a fade is the new range's own.
    EXPECT_EQ(zmienione(std::span(probki).subspan(styk), drugi.r0 == 0 ? przed : po), ramek - 1);
    if (ramek == 1) continue;
    // The weights are a cosine and a sine, so the first frame is wholly the old sound and the last
    // wholly the new. With 3 frames the middle one is at 45 degrees, where 0.5 and -0.5 cancel
    // out. The division by 3 must stay whole to match the index below.
    const double kat = M_PI / 2 * (ramek / 3) / (ramek - 1);
    EXPECT_FLOAT_EQ(probki[styk + ramek / 3], std::cos(kat) * przed + std::sin(kat) * po);
  }
}

// The lengths fit the same 1.25 ms for each decibel, counted from a floor of 0.001: a level of
// 0.002 is 6 dB above it and gets the shortest fade, and 0.00099 is below it and gets none. Ten
// frames leave five for each end.
TEST(Sklejka, BesideSilenceARangeFadesByItsLevel) {
  struct {
    float poziom;
    std::int64_t dlugosc, ramek;
  } przypadki[] = {{0.1F, s, 1920}, {0.002F, s, 384}, {0.00099F, s, 0}, {0.1F, 10, 5}};
  for (const auto& [poziom, dlugosc, ramek] : przypadki) {
    DzwiekWPamieci zrodlo = dwa_poziomy(poziom, poziom);
    // A silence of negative length adds nothing, so the edit has 100 + dlugosc + 7 frames.
    Sklejka sklejka(zrodlo, {{0, 100, true}, {50, 50 + dlugosc}, {0, 7, true}, {0, -5, true}});
    const std::vector<float> probki = calosc(sklejka);
    ASSERT_EQ(probki.size(), 107 + dlugosc);
    EXPECT_EQ(zmienione(std::span(probki).first(100), 0), 0);
    EXPECT_EQ(zmienione(std::span(probki).last(7), 0), 0);
    const auto zakres = std::span(probki).subspan(100, dlugosc);
    EXPECT_EQ(zmienione(zakres, poziom), 2 * ramek);
    if (ramek > 0) {
      // The weight is taken at the middle of each frame, so none is exactly 0 or 1 and 2 * ramek
      // frames differ from the source. For ramek = 5 the outermost weight is about 0.024.
      const double pierwsza = 0.5 - 0.5 * std::cos(0.5 / ramek * M_PI);
      EXPECT_FLOAT_EQ(zakres.front(), poziom * pierwsza);
      EXPECT_FLOAT_EQ(zakres.back(), poziom * pierwsza);
    }
  }
}

// Two channels of rumble and voice that never repeat.
DzwiekWPamieci glos() {
  Dzwiek dzwiek{{std::vector<float>(3 * s), std::vector<float>(3 * s)}, s};
  for (std::size_t i = 0; i < dzwiek.ramek(); ++i) {
    const double t = static_cast<double>(i) / s;
    const double x = 0.4 * std::sin(2 * M_PI * 97 * t * (1 + t / 50)) +
                     0.2 * std::sin(2 * M_PI * 431 * t) + 0.1 * std::sin(2 * M_PI * 1301 * t);
    dzwiek.kanaly[0][i] = static_cast<float>(x);
    // The channels differ in sign and level, so swapping or mixing them changes the result.
    dzwiek.kanaly[1][i] = static_cast<float>(-0.7 * x);
  }
  return DzwiekWPamieci(std::move(dzwiek));
}

// A click shows as a large step between neighbours. Fewer than two samples give 0.
double najwiekszy_krok(std::span<const float> probki) {
  double krok = 0;
  for (std::size_t i = 1; i < probki.size(); ++i)
    krok = std::max<double>(krok, std::abs(probki[i] - probki[i - 1]));
  return krok;
}

// The source has 144000 frames, so this covers a start below zero, an end past the source and a
// range wholly outside it. It also has ranges that touch, an empty one, a silence, and a jump back
// from 90013 to 10011.
const std::vector<Seg> montaz{{-5, 20000},      {23001, 40000},   {40000, 50000}, {0, 3000, true},
                              {60007, 90013},   {10011, 30000},   {70003, 70003}, {90001, 90500},
                              {100000, 999999}, {999999, 9999999}};

TEST(Sklejka, NoJoinClicks) {
  DzwiekWPamieci zrodlo = glos();
  // By default a jump back is joined without a fade, as the crossfade test shows, and could step
  // here; hence the other mode.
  Sklejka sklejka(zrodlo, montaz, SkokWstecz::wyciszony);
  // In the middle of a crossfade two ranges sound at once, each at 0.7 of its level.
  EXPECT_LE(najwiekszy_krok(calosc(sklejka)),
            1.1 * najwiekszy_krok(zrodlo.czytaj(0, zrodlo.ramek())[0]));
}

TEST(Sklejka, TheWholeEditAgreesWithTheReference) {
  for (const auto& przypadek : wzorzec("sklejka")) {
    Dzwiek dzwiek{{}, 8000};
    for (const auto& kanal : przypadek["kanaly"]) dzwiek.kanaly.push_back(sygnal(kanal));
    std::vector<Seg> segmenty;
    // Inside this loop s is one segment of the reference and hides the constant for a second.
    for (const auto& s : przypadek["segmenty"]) segmenty.push_back({s[0], s[1], s[2]});
    DzwiekWPamieci zrodlo(std::move(dzwiek));
    Sklejka sklejka(zrodlo, segmenty);
    ASSERT_EQ(sklejka.ramek(), przypadek["ramek"]);
    const Kanaly wynik = sklejka.czytaj(0, sklejka.ramek());
    for (std::size_t k = 0; k < wynik.size(); ++k) {
      std::vector<float> niektore;
      // The reference holds every 53rd frame, and Pointwise also fails if the number of them
      // differs.
      for (std::size_t i = 0; i < wynik[k].size(); i += 53) niektore.push_back(wynik[k][i]);
      EXPECT_THAT(niektore, testing::Pointwise(testing::FloatNear(1e-6F), przypadek["wynik"][k]));
    }
  }
}

// Counts how often it's asked for a place that isn't near the one before.
class DalekieSkoki : public DzwiekWPamieci {
 public:
  using DzwiekWPamieci::DzwiekWPamieci;
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override {
    // Reading on from the last end, or up to a quarter of a second away from it, isn't a jump. The
    // first read at 0 isn't one either, as ostatnia_ starts there.
    if (std::abs(od - ostatnia_) > s / 4) ++skokow;
    ostatnia_ = od + ile;
    return DzwiekWPamieci::czytaj(od, ile);
  }
  int skokow = 0;

 private:
  std::int64_t ostatnia_ = 0;
};

// A film is searched for every place; there and back at each cut took longer than it played.
TEST(Sklejka, ACutIsOneJumpInTheSource) {
  DalekieSkoki zrodlo({{std::vector<float>(20 * s, 0.5F)}, s});
  Sklejka sklejka(zrodlo,
                  {{0, s}, {3 * s, 6 * s}, {0, s, true}, {8 * s, 11 * s}, {15 * s, 20 * s}});
  // The silence needs nothing from the source, which leaves the jumps to 3, 8 and 15 seconds.
  // Going back for the old range's tail after reading the new one would add more.
  for (std::int64_t od = 0; od < sklejka.ramek(); od += 1024) sklejka.czytaj(od, 1024);
  EXPECT_EQ(zrodlo.skokow, 3);
}

TEST(Sklejka, FramesAreFoundInTheEditAndInTheSource) {
  DzwiekWPamieci zrodlo = dwa_poziomy(0, 0);
  // In the edit, frames 0 to 99 are 100 to 199 of the source, 100 to 149 are silent, and 150 to
  // 299 are the source's own 150 to 299.
  const Sklejka sklejka(zrodlo, {{100, 200}, {0, 50, true}, {150, 300}});
  EXPECT_EQ(sklejka.w_zrodle(99), 199);
  EXPECT_EQ(sklejka.w_zrodle(100), std::nullopt);  // silence
  EXPECT_EQ(sklejka.w_zrodle(150), 150);
  EXPECT_EQ(sklejka.w_zrodle(300), std::nullopt);  // the end
  // Source frame 160 is in both ranges, and the second argument decides which of its two places is
  // given.
  EXPECT_EQ(sklejka.ze_zrodla(160, 0), 60);        // it plays twice
  EXPECT_EQ(sklejka.ze_zrodla(160, 150), 160);
  EXPECT_EQ(sklejka.ze_zrodla(99, 0), std::nullopt);
}

TEST(Sklejka, EveryBlockIsPartOfTheWhole) {
  DzwiekWPamieci zrodlo = glos();
  Sklejka sklejka(zrodlo, montaz);
  const Kanaly wszystko = sklejka.czytaj(0, sklejka.ramek());
  Kanaly z_blokow(2);
  // A second object starts with nothing read before, so the blocks can't profit from the whole
  // read above.
  Sklejka druga(zrodlo, montaz);
  for (std::int64_t od = 0; od < druga.ramek(); od += 997) {
    const Kanaly blok = druga.czytaj(od, 997);
    for (int k : {0, 1}) z_blokow[k].insert(z_blokow[k].end(), blok[k].begin(), blok[k].end());
  }
  // Equality is exact: a fade split between two blocks must give the same floats as in one read.
  EXPECT_EQ(z_blokow, wszystko);
  EXPECT_EQ(sklejka.czytaj(sklejka.ramek(), 10)[0].size(), 0U);
  Sklejka pusta(zrodlo, {});
  // An edit without ranges still has the source's two channels, each empty.
  EXPECT_EQ(pusta.czytaj(0, 10), Kanaly(2));
}

}  // namespace
}  // namespace muravel
