/*
 * Checks how recordings are laid over each other into one mix and how clips are joined end to end.
 * The fixture's wav() writes the inputs; the mix is read straight from wczytaj_zrodlo_miksu or
 * written to cel by zapisz_zrodlo_wav, and zmiksuj does the joining. The samples are mostly values
 * like 0.5 or 0.125, which a float holds exactly, so sums can be compared without a tolerance.
 * Where the rate is converted or a factor comes in, the comparison allows for rounding.
 */
#include "audio/miks.h"

#include <gmock/gmock.h>

#include "media/blad_mediow.h"
#include "pliki_wav.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::ThrowsMessage;

using MiksNagran = PlikiWav;

Kanaly calosc(ZrodloDzwieku& dzwiek) { return dzwiek.czytaj(0, dzwiek.ramek()); }

// Long enough for several blocks.
std::vector<float> dlugi(std::size_t ramek, float wartosc) {
  return std::vector<float>(ramek, wartosc);
}

TEST_F(MiksNagran, SourcesAddUpAtTheirGainsOverTheFirstOnesLength) {
  const std::vector<ZrodloMiksu> zrodla{
      {wav("a.wav", {dlugi(50000, 0.5), dlugi(50000, -0.25)}), 0.5},
      {wav("b.wav", {dlugi(30000, 0.125)}), 2},
      {wav("c.wav", {dlugi(90000, 1), dlugi(90000, 2), dlugi(90000, 0)}), 1}};
  zapisz_zrodlo_wav(zrodla, cel);
  const Kanaly miks = calosc(*wczytaj_zrodlo_miksu(zrodla));
  ASSERT_EQ(miks.size(), 2U);
  ASSERT_EQ(miks[0].size(), 50000U);
  // At frame 0 the left channel is 0.5 * 0.5 + 0.125 * 2 + 1 = 1.5 and the right one -0.25 * 0.5 +
  // 0.25 + 2 = 2.125; the mono source goes to both. It ends after frame 29999, which takes 0.25
  // from each.
  for (const auto& [ramka, lewy, prawy] :
       {std::tuple{0, 1.5F, 2.125F}, {29999, 1.5F, 2.125F}, {30000, 1.25F, 1.875F}}) {
    EXPECT_EQ(miks[0][ramka], lewy);
    EXPECT_EQ(miks[1][ramka], prawy);
  }
  // Asks for more frames than there are and gets those that exist. The file must hold the very
  // samples that the source gives.
  EXPECT_EQ(CzytnikWav(cel).czytaj(0, 1 << 20), miks);

  // Whoever still spoke when the first track had ended was missing from the edit.
  const auto caly = wczytaj_zrodlo_miksu(zrodla, {}, DlugoscMiksu::najdluzszego);
  EXPECT_EQ(caly->ramek(), 90000);
  // Only the third source lasts this long, and of the nine frames asked for one is left.
  EXPECT_THAT(caly->czytaj(89999, 9), ElementsAre(ElementsAre(1), ElementsAre(2)));
}

// Whoever spoke on the right was heard in the editor and missing from the export.
TEST_F(MiksNagran, StereoBesideMonoStaysStereo) {
  const fs::path mono = wav("a.wav", {dlugi(100, 0.25)}),
                 dwoje = wav("b.wav", {dlugi(100, 0), dlugi(100, 0.5)});
  const auto ramka = [&](float gain) {
    // With a gain of 0 the stereo source doesn't count towards the channels either, so the mix
    // falls back to mono.
    Kanaly miks =
        wczytaj_zrodlo_miksu(std::vector<ZrodloMiksu>{{mono, 1}, {dwoje, gain}})->czytaj(0, 1);
    std::vector<float> wynik;
    for (const auto& kanal : miks) wynik.push_back(kanal[0]);
    return wynik;
  };
  EXPECT_THAT(ramka(1), ElementsAre(0.25F, 0.75F));
  EXPECT_THAT(ramka(0), ElementsAre(0.25F));  // muted
}

// People in the middle of a camera's surround sound were missing beside a microphone.
TEST_F(MiksNagran, TheMiddleOfSurroundSoundIsHeardInStereo) {
  // Six channels: left, right, the middle with 0.5, and three more at full level. Those three must
  // not show up in the sums below.
  const std::vector<ZrodloMiksu> zrodla{{wav("a.wav", {{0.25}}), 1},
                                        {wav("b.wav", {{0}, {0.125}, {0.5}, {1}, {1}, {1}}), 1}};
  const Kanaly miks = calosc(*wczytaj_zrodlo_miksu(zrodla));
  ASSERT_EQ(miks.size(), 2U);
  EXPECT_FLOAT_EQ(miks[0][0], 0.25F + 0.5F * srodek_w_stereo);
  EXPECT_FLOAT_EQ(miks[1][0], 0.375F + 0.5F * srodek_w_stereo);
}

// Such a microphone was missing from the mix without a word.
TEST_F(MiksNagran, ASourceAtAnotherRateIsHeard) {
  // Both last one second, at 48000 and 44100 frames. The mix takes the rate of the first.
  const std::vector<ZrodloMiksu> zrodla{{wav("a.wav", {dlugi(48000, 0)}), 1},
                                        {wav("b.wav", {dlugi(44100, 0.5)}, 44100), 1}};
  const auto miks = wczytaj_zrodlo_miksu(zrodla);
  EXPECT_EQ(miks->czestotliwosc(), 48000U);
  EXPECT_NEAR(miks->czytaj(24000, 1)[0][0], 0.5, 1e-3);
  // Without conversion the second source would be over after 44100 frames and this one would be
  // silent.
  EXPECT_NEAR(miks->czytaj(47000, 1)[0][0], 0.5, 1e-3);
}

TEST_F(MiksNagran, NothingToMixIsNoFile) {
  EXPECT_EQ(wczytaj_zrodlo_miksu({})->kanalow(), 0U);
  // One channel without a single frame: a file that exists but has nothing to play.
  const std::vector<ZrodloMiksu> puste{{wav("a.wav", Kanaly(1)), 1}};
  EXPECT_THAT([&] { zapisz_zrodlo_wav({}, cel); },
              ThrowsMessage<BladKlipow>("Nie ma czego złożyć."));
  EXPECT_THAT([&] { zapisz_zrodlo_wav(puste, cel); },
              ThrowsMessage<BladKlipow>("Nie ma czego złożyć."));
  EXPECT_THAT([&] { zmiksuj({}, cel); }, ThrowsMessage<BladKlipow>("Nie ma czego złożyć."));
  const std::vector<ZrodloMiksu> brak{{katalog / "brak.wav", 1}};
  EXPECT_THROW(zapisz_zrodlo_wav(brak, cel), BladMediow);
  // None of the failures above may leave a file behind.
  EXPECT_FALSE(fs::exists(cel));
}

TEST_F(MiksNagran, EqualChannelsBecomeOne) {
  const auto kanalow = [](const Kanaly& kanaly) {
    return calosc(*stereo_czy_mono(std::make_unique<DzwiekWPamieci>(Dzwiek{kanaly, 48000}))).size();
  };
  // Channels that differ by 0.0005 are taken as equal, by 0.01 no longer. Two silent ones stay
  // two, and three equal ones stay three.
  EXPECT_EQ(kanalow({{1, -1}, {1, -1.0005F}}), 1U);
  EXPECT_EQ(kanalow({{1, -1}, {1, -1.01F}}), 2U);
  EXPECT_EQ(kanalow({{0, 0}, {0, 0}}), 2U);
  EXPECT_EQ(kanalow({{1}, {1}, {1}}), 3U);
}

TEST_F(MiksNagran, ClipsFollowEachOther) {
  // The clip without frames doesn't appear in the result. The others get half-open ranges, 0 to
  // 40000 and 40000 to 40003, and the mono clip fills both channels.
  const std::vector<fs::path> klipy{wav("a.wav", {dlugi(40000, 0.25), dlugi(40000, 0.5)}),
                                    wav("niemy.wav", Kanaly(1)), wav("b.wav", {dlugi(3, 1)})};
  const PolaczoneKlipy polaczone = zmiksuj(klipy, cel);
  EXPECT_EQ(polaczone.kanalow, 2U);
  EXPECT_THAT(polaczone.klipy,
              ElementsAre(FieldsAre("a.wav", 0, 40000), FieldsAre("b.wav", 40000, 40003)));
  // Reads across the seam: the last frame of the first clip, then the three of the next with no
  // gap.
  EXPECT_THAT(CzytnikWav(cel).czytaj(39999, 9),
              ElementsAre(ElementsAre(0.25, 1, 1, 1), ElementsAre(0.5, 1, 1, 1)));

  // Joined clips must share one rate, unlike the sources of a mix, which are converted.
  const std::vector<fs::path> rozne{klipy[0], wav("c.wav", {{1}}, 44100)};
  EXPECT_THAT([&] { zmiksuj(rozne, cel); },
              ThrowsMessage<BladKlipow>("„c.wav” ma 44100 Hz, a pierwszy klip 48000 Hz."));
  // The callback answers that the work should stop, which ends the join with an exception.
  EXPECT_THROW(zmiksuj(klipy, cel, [] { return true; }), Przerwano);
  EXPECT_EQ(naglowek_wav(cel).ramek(), 40003U) << "the failed join touched the file before it";
}

}  // namespace
}  // namespace muravel
