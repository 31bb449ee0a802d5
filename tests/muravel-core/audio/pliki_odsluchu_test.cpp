/*
 * Joins ranges of one WAV into a new file with a list of its pieces, and lays several WAVs side by
 * side as channels of one file. Each test writes small float sources through the fixture, calls
 * the code with cel as the target, and reads cel back or checks the message thrown.
 */
#include "audio/pliki_odsluchu.h"

#include <gmock/gmock.h>

#include "pliki_wav.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

using PlikiOdsluchu = PlikiWav;

TEST_F(PlikiOdsluchu, TheEditListDescribesTheWrittenFile) {
  const fs::path zrodlo = wav("a.wav", {std::vector<float>(48000, 0.25F)}, 48000);
  // The empty range adds nothing, the silent one gives 12000 frames, and the last stops at the
  // source's end: 24000 + 12000 + 12000 = 48000.
  const auto kawalki =
      sklej_z_przenikaniem(zrodlo, {{0, 24000}, {5, 5}, {0, 12000, true}, {36000, 99999}}, cel);
  EXPECT_EQ(naglowek_wav(cel).ramek(), 48000U);
  // The path follows its length in bytes, so commas or colons in it can't end it early; "ą" counts
  // as two in the 9 below.
  const std::string plik = "%" + std::to_string(cel.string().size()) + "%" + cel.string();
  EXPECT_EQ(edl_tekst(kawalki), plik + ",0,0.5\n" + plik + ",0.5,0.25\n" + plik + ",0.75,0.25\n");
  EXPECT_EQ(edl_tekst({{"C:\\ą.wav", 1.5, 1e-5}}), "%9%C:\\ą.wav,1.5,0.00001\n");
  EXPECT_THROW(sklej_z_przenikaniem(katalog / "brak.wav", {}, cel), Blad);
}

// The middle of surround sound, where people speak in films, is heard from both sides.
TEST_F(PlikiOdsluchu, TracksLieSideBySideAsLongAsTheFirst) {
  const fs::path stereo = wav("a.wav", {{1, 2, 3}, {4, 5, 6}}, 48000);
  const fs::path mono = wav("b.wav", {{7, 8}}, 48000);
  const fs::path trzy = wav("c.wav", {{1, 1, 1, 1}, {2, 2, 2, 2}, {4, 4, 4, 4}}, 48000);
  zapisz_sciezki_razem({stereo, mono, trzy}, cel);
  // The mono track fills two channels and gets a zero for its lacking third frame, while the
  // fourth frame of the last track is dropped.
  EXPECT_THAT(CzytnikWav(cel).czytaj(0, 9),
              ElementsAre(ElementsAre(1, 2, 3), ElementsAre(4, 5, 6), ElementsAre(7, 8, 0),
                          ElementsAre(7, 8, 0), Each(1 + 4 * srodek_w_stereo),
                          Each(2 + 4 * srodek_w_stereo)));

  // Three tracks need the six channels that cel has.
  EXPECT_TRUE(wav_zgodne(stereo, 3, cel));
  EXPECT_FALSE(wav_zgodne(stereo, 2, cel));
  EXPECT_FALSE(wav_zgodne(mono, 3, cel));  // shorter
  EXPECT_FALSE(wav_zgodne(stereo, 0, cel));
  EXPECT_FALSE(wav_zgodne(stereo, 3, katalog / "brak.wav"));
  fs::resize_file(cel, fs::file_size(cel) + 1);
  EXPECT_FALSE(wav_zgodne(stereo, 3, cel));
}

TEST_F(PlikiOdsluchu, TracksThatDontFitAreRefused) {
  const fs::path a = wav("a.wav", {{1}}, 48000), b = wav("b.wav", {{1}}, 44100);
  EXPECT_THAT(
      [&] {
        zapisz_sciezki_razem({a, b}, cel);
      },
      ThrowsMessage<Blad>("ścieżki w różnym tempie: 48000 i 44100 Hz"));
  EXPECT_THAT([&] { zapisz_sciezki_razem({}, cel); }, ThrowsMessage<Blad>("brak ścieżek"));
  const fs::path nigdzie = katalog / "nie ma" / "cel.wav";
  EXPECT_THAT([&] { zapisz_sciezki_razem({a}, nigdzie); },
              ThrowsMessage<Blad>(HasSubstr(nigdzie.string() + ": No such file")));
  // Neither refused call that was given cel leaves a file there.
  EXPECT_FALSE(fs::exists(cel));
}

}  // namespace
}  // namespace muravel
