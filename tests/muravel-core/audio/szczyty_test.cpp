/*
 * Reduces a sound to its lowest and highest value per group of samples, each kept in one byte, and
 * stores the result beside the WAV for later calls. The tests first fix the arithmetic on samples
 * in memory, then hold the file reader to the same result. After that they alter the stored file
 * and the WAV to see when the stored peaks are used and when they are counted anew.
 */
#include "audio/szczyty.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "audio/wav.h"
#include "katalog_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::StartsWith;
using testing::ThrowsMessage;

// A second of a rising tone, then its last sample alone.
Dzwiek ton(std::uint32_t czestotliwosc) {
  Dzwiek dzwiek{{{}, {}}, czestotliwosc};
  // The loop runs one frame past the second. At 48000 Hz and 200 peaks a second a group has 240
  // frames, so the extra one fills no group and adds no peak.
  for (std::uint32_t i = 0; i <= czestotliwosc; ++i) {
    const float x = std::sin(static_cast<float>(i) * 0.01F) * static_cast<float>(i) /
                    static_cast<float>(czestotliwosc);
    dzwiek.kanaly[0].push_back(x);
    dzwiek.kanaly[1].push_back(x / 2);
  }
  return dzwiek;
}

TEST(Szczyty, EveryFullGroupGivesItsLowestAndHighestSample) {
  const float nan = std::nanf(""), max = std::numeric_limits<float>::max();
  // At 400 Hz and 200 peaks a second a group has two samples. Values are clipped to one,
  // multiplied by 127 and cut towards zero: 0.999 gives 126 and 0.5 gives 63. NaN is passed over,
  // and the lone 0.9 is left out.
  const SzczytyFali szczyty =
      szczyty_bloku(std::vector<float>{0.999F, -1, 1, 5, nan, 0.5, -max, 0, 0.9F}, 400, 200);
  EXPECT_THAT(szczyty.lo, ElementsAre(-127, 127, 63, -127));
  EXPECT_THAT(szczyty.hi, ElementsAre(126, 127, 63, 0));
  EXPECT_EQ(szczyty.probek_na_szczyt, 2U);
  EXPECT_EQ(szczyty_bloku({}, 100, 200).probek_na_szczyt, 1U);
}

TEST(Szczyty, AFileGivesTheSamePeaksAsItsSamples) {
  const KatalogProbny katalog;
  const fs::path wav = katalog / "a.wav";
  for (const std::uint32_t czestotliwosc : {48000U, 44100U, 90U}) {
    const Dzwiek dzwiek = ton(czestotliwosc);
    zapisz_wav(dzwiek, FormatProbek::zmiennoprzecinkowe32, wav);
    // At 90 Hz 200 peaks a second are more than there are samples, and 0 must not end in a
    // division by zero.
    for (const std::uint64_t na_sekunde : {200, 1, 0})
      EXPECT_EQ(policz_szczyty(wav, na_sekunde),
                szczyty_bloku(do_mono(dzwiek.kanaly), czestotliwosc, na_sekunde));
  }
}

TEST(Szczyty, TheFileBesideTheWavServesUntilTheWavChanges) {
  const KatalogProbny katalog;
  const fs::path wav = katalog / "a.wav", pamiec = katalog / "a.wav.szczyty";
  zapisz_wav(ton(48000), FormatProbek::zmiennoprzecinkowe32, wav);
  const SzczytyFali szczyty = szczyty_pliku(wav, 200);
  ASSERT_EQ(szczyty.lo.size(), 200U);

  std::string tresc = caly_plik(pamiec);
  // Seven 64-bit numbers come first, then a byte for each lowest and each highest value.
  ASSERT_EQ(tresc.size(), 56U + 2 * 200);
  std::uint64_t naglowek[7];
  std::memcpy(naglowek, tresc.data(), sizeof naglowek);
  EXPECT_THAT(naglowek, ElementsAre(0x315A53564DULL, fs::file_size(wav), stan_pliku(wav).zmieniony,
                                    200, 240, 48000, 200));

  // Byte 56 is the first lowest value, and 77 marks it as read from the stored file.
  tresc[56] = 77;
  zapisz(pamiec, tresc);
  EXPECT_EQ(szczyty_pliku(wav, 200).lo[0], 77) << "the file beside the WAV wasn't used";

  // The first two still carry the 77, so getting szczyty back shows that a wrong length makes the
  // peaks be counted again.
  for (const std::string& zla :
       {tresc + "x", tresc.substr(0, tresc.size() - 1), std::string("M")}) {
    zapisz(pamiec, zla);
    EXPECT_EQ(szczyty_pliku(wav, 200), szczyty);
  }
  zapisz(pamiec, tresc);
  fs::last_write_time(wav, fs::last_write_time(wav) + std::chrono::nanoseconds(1));
  EXPECT_EQ(szczyty_pliku(wav, 200), szczyty);
  EXPECT_EQ(szczyty_pliku(wav, 100).lo.size(), 100U);
}

TEST(Szczyty, AFailureNamesTheFile) {
  const KatalogProbny katalog;
  EXPECT_THAT([&] { szczyty_pliku(katalog / "brak.wav", 200); },
              ThrowsMessage<Blad>(StartsWith((katalog / "brak.wav").string() + ": ")));
}

}  // namespace
}  // namespace muravel
