/*
 * Exports generated tones to M4A and FLAC, decodes them again and compares the samples. The other
 * tests interrupt the export by cancelling, by simulated failures at each change on disk, or by
 * impossible input, and look at what is left in the folder. The rule behind them is that the
 * target holds either its earlier contents or a complete new file, with no leftovers beside it.
 */
#include "media/eksport_dzwieku.h"

#include <gmock/gmock.h>

#include <cmath>

#include "awarie.h"
#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "media/blad_eksportu.h"
#include "platforma/pliki.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

// A tone in each channel, an octave apart, that swells from silence and falls back.
Dzwiek tony(std::size_t ramek, std::size_t kanalow = 2, std::uint32_t czestotliwosc = 48000) {
  // Halving the product keeps the peaks within 0.5, so nothing is clipped. The swell depends on
  // the position, which makes a shift show up as a difference.
  Dzwiek dzwiek{Kanaly(kanalow, std::vector<float>(ramek)), czestotliwosc};
  for (std::size_t k = 0; k < kanalow; ++k) {
    for (std::size_t i = 0; i < ramek; ++i)
      dzwiek.kanaly[k][i] =
          static_cast<float>(std::sin(M_PI * i / ramek) * std::sin(0.03 * (k + 1) * i) / 2);
  }
  return dzwiek;
}

// The folder is declared before the target because the target's path is built from it. The name
// has a space, quotes and letters outside ASCII.
class EksportDzwieku : public testing::Test {
 protected:
  const KatalogProbny katalog{w_pamieci()};
  const fs::path cel = katalog / "dźwięk 'końcowy'.m4a";
};

TEST_F(EksportDzwieku, M4aStartsAndEndsWithTheEdit) {
  for (const std::size_t kanalow : {1, 2}) {
    // Not a multiple of 1024: 50001 frames need 49 packets, which decode to 50176 frames. The last
    // 175 are cut off before comparing.
    const Dzwiek oryginal = tony(50'001, kanalow);
    DzwiekWPamieci zrodlo(oryginal);
    eksport_m4a(zrodlo, cel);
    Dzwiek wynik = dekoduj_dzwiek(cel);
    ASSERT_EQ(wynik.kanaly.size(), kanalow);
    // The decoder also gives the silence that fills the last packet.
    EXPECT_EQ(wynik.ramek(), (oryginal.ramek() + 1023) / 1024 * 1024);
    for (auto& kanal : wynik.kanaly) kanal.resize(oryginal.ramek());
    for (std::size_t k = 0; k < kanalow; ++k)
      EXPECT_THAT(wynik.kanaly[k], Pointwise(FloatNear(0.02F), oryginal.kanaly[k]));
  }
}

TEST_F(EksportDzwieku, FlacKeeps24Bits) {
  Dzwiek oryginal = tony(10'000, 1, 44100);
  // Values out of range are clipped to the 24-bit limits, which aren't symmetrical: the highest is
  // 1 - 2^-23, the lowest is -1. The allowance of 2^-24 is half a step, the most that rounding can
  // cost.
  oryginal.kanaly[0][0] = 2;
  oryginal.kanaly[0][1] = -2;
  DzwiekWPamieci zrodlo(oryginal);
  zapisz_flac(zrodlo, cel);
  oryginal.kanaly[0][0] = 1 - 0x1p-23F;
  oryginal.kanaly[0][1] = -1;
  const Dzwiek wynik = dekoduj_dzwiek(cel);
  EXPECT_EQ(wynik.czestotliwosc, 44100U);
  EXPECT_THAT(wynik.kanaly[0], Pointwise(FloatNear(0x1p-24F), oryginal.kanaly[0]));
}

TEST_F(EksportDzwieku, ACancelledOneLeavesTheEarlierFile) {
  zapisz(cel, "earlier");
  DzwiekWPamieci zrodlo(tony(20'480));
  int pytan = 0;
  // A trial run that never cancels, only to count the questions. Its file is removed so that the
  // listings below show the target alone.
  eksport_m4a(zrodlo, katalog / "pytania", [&] { return ++pytan, false; });
  fs::remove(katalog / "pytania");
  EXPECT_GE(pytan, 20);  // at every frame
  // Cancels at the first, a middle and the last question; even at the last the earlier file must
  // still be in place.
  for (const int ktore : {1, pytan / 2, pytan}) {
    int teraz = 0;
    EXPECT_EQ(tekst_bledu([&] { eksport_m4a(zrodlo, cel, [&] { return ++teraz == ktore; }); }),
              "export cancelled");
    EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), ElementsAre(cel));
    EXPECT_EQ(caly_plik(cel), "earlier");
  }
}

TEST_F(EksportDzwieku, AStruckOneLeavesTheEarlierFileOrAWholeOne) {
  DzwiekWPamieci zrodlo(tony(20'480));
  for (const Awaria awaria : {Awaria::smierc, Awaria::pelny_dysk}) {
    uderzaj_przy_kazdej_zmianie(awaria, {.przygotuj = [&] { zapisz(cel, "earlier"); },
                                         .dzialanie = [&] { eksport_m4a(zrodlo, cel); },
                                         .sprawdz =
                                             [&](bool udane) {
                                               // A failure may strike after the new file has taken
                                               // its place, so a failed export with a new file is
                                               // allowed if that file is whole. A successful one
                                               // must have replaced the old. 20480 frames fill 20
                                               // packets exactly, so no silence is added.
                                               const bool dawny = caly_plik(cel) == "earlier";
                                               EXPECT_FALSE(udane && dawny);
                                               if (!dawny) {
                                                 EXPECT_EQ(dekoduj_dzwiek(cel).ramek(), 20'480U);
                                               }
                                             }});
  }
}

TEST_F(EksportDzwieku, FailuresNameTheReason) {
  // AAC has no sample rate as high as 192 kHz.
  DzwiekWPamieci za_szybki(tony(1000, 1, 192'000)), zwykly(tony(1000));
  EXPECT_THAT(tekst_bledu([&] { eksport_m4a(za_szybki, cel); }),
              testing::StartsWith("Could not save: "));
  EXPECT_EQ(tekst_bledu([&] { eksport_m4a(zwykly, katalog / "brak" / "a.m4a"); }),
            "Could not save: No such file or directory");
  // Neither failure leaves a file behind, not even an unfinished one.
  EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), testing::IsEmpty());
}

}  // namespace
}  // namespace muravel
