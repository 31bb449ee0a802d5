/*
 * Decodes a track to a WAV of floats and decides whether a WAV from an earlier run can be used
 * again. Sources are short constant sounds at 1000 Hz, so a frame is a millisecond. The tests
 * check the decoded samples and options, then the conditions under which a work file is kept, and
 * last the error text.
 */
#include "audio/wav_roboczy.h"

#include <gmock/gmock.h>

#include "audio/wav.h"
#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

class WavRoboczyTest : public testing::Test {
 protected:
  const KatalogProbny katalog;
  const fs::path zrodlo = katalog / "zrodlo.wav", roboczy = katalog / "roboczy.wav";

  // The value 0.5 is exact in 16 bits, so decoded floats can be compared for equality.
  static void zapisz(const fs::path& plik, std::size_t ramek, std::uint32_t czestotliwosc = 1000) {
    zapisz_wav(Dzwiek{{std::vector<float>(ramek, 0.5F)}, czestotliwosc}, FormatProbek::calkowite16,
               plik);
  }
};

TEST_F(WavRoboczyTest, ATrackIsDecodedToFloatsNoLongerThanAsked) {
  zapisz(zrodlo, 10'500);
  zapisz_dzwiek_jako_wav(zrodlo, roboczy);
  CzytnikWav czytnik(roboczy);
  EXPECT_TRUE(czytnik.naglowek().zmiennoprzecinkowe);
  EXPECT_EQ(czytnik.czytaj(0, 99999), Kanaly{std::vector<float>(10'500, 0.5F)});

  zapisz_dzwiek_jako_wav(zrodlo, roboczy, {.koniec = 5});
  EXPECT_EQ(naglowek_wav(roboczy).ramek(), 5'000U);
  zapisz_dzwiek_jako_wav(zrodlo, roboczy, {.czestotliwosc = 2000});
  EXPECT_EQ(naglowek_wav(roboczy).czestotliwosc, 2000U);
  // A stream that isn't there is a media error, while a target in a folder that doesn't exist is a
  // write error.
  EXPECT_THROW(zapisz_dzwiek_jako_wav(zrodlo, roboczy, {.strumien = 7}), BladMediow);
  EXPECT_THROW(zapisz_dzwiek_jako_wav(zrodlo, katalog / "brak" / "a.wav"), BladZapisuWav);
}

TEST_F(WavRoboczyTest, AWorkFileServesWhileItHoldsTheWholeTrack) {
  zapisz(zrodlo, 100);
  // Each row gives the frames already in the work file and the length promised in seconds. The
  // larger allowance counts: of 600 s 1 % is 6 s, so 594'000 frames are enough, and of 100 s it is
  // 2 s. An empty file is decoded again even where the allowance covers the whole length, and so
  // is one with another sample rate than asked for.
  struct {
    std::size_t ramek;
    double trwanie;
    OpcjeDekodowania opcje;
    bool od_nowa;
  } przypadki[] = {
      {594'000, 600, {}, false},
      {593'900, 600, {}, true},  // 1 % may be missing
      {98'000, 100, {}, false},
      {97'900, 100, {}, true},  // or 2 seconds
      {1, 1, {}, false},
      {0, 1, {}, true},
      {100'000, 100, {.czestotliwosc = 1000}, false},
      {100'000, 100, {.czestotliwosc = 2000}, true},
  };
  for (const auto& [ramek, trwanie, opcje, od_nowa] : przypadki) {
    zapisz(roboczy, ramek);
    EXPECT_EQ(przygotuj_wav_roboczy(zrodlo, roboczy, opcje, trwanie), od_nowa)
        << ramek << " of " << trwanie << " s";
  }
  // It was just decoded: the recording is shorter than it says.
  EXPECT_FALSE(przygotuj_wav_roboczy(zrodlo, roboczy, {}, 50));
  for (const int bajtow : {-2, 2}) {  // cut off; or with something after the samples
    zapisz(roboczy, 100);
    // Two bytes are one frame, well within the allowance for length, yet a size that disagrees
    // with the header is enough to decode again.
    fs::resize_file(roboczy, fs::file_size(roboczy) + bajtow);
    EXPECT_TRUE(przygotuj_wav_roboczy(zrodlo, roboczy, {}, 0.1));
    EXPECT_FALSE(przygotuj_wav_roboczy(zrodlo, roboczy, {}, 0.1));
  }
}

// An export to an empty drive failed for want of space, and nobody could tell where.
TEST_F(WavRoboczyTest, AFailureNamesTheWorkFile) {
  zapisz(zrodlo, 100);
  EXPECT_THAT(tekst_bledu([&] { przygotuj_wav_roboczy(zrodlo, katalog / "brak/a.wav", {}, 0); }),
              testing::HasSubstr(katalog / "brak/a.wav"));
}

}  // namespace
}  // namespace muravel
