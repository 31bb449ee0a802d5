/*
 * Reads and writes WAV files, including the RF64 form for sizes that don't fit in 32 bits. The
 * helpers put chunks together byte by byte, so the reader is tested on files that its own writer
 * didn't make, broken ones among them. Written files are in turn compared with such bytes. The
 * last tests send a long sound through both and check that an unfinished write leaves the target
 * as it was.
 */
#include "audio/wav.h"

#include <gmock/gmock.h>

#include "katalog_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::ThrowsMessage;

// Gives the number's bytes as they lie in memory, which is the order of WAV only on a
// little-endian machine.
template <class T>
std::string bajty(T liczba) {
  return {reinterpret_cast<const char*>(&liczba), sizeof liczba};
}

// The size doesn't count the padding: "abc" is stored with size 3 but takes 4 bytes, as chunks
// start at even places.
std::string czesc(const std::string& id, const std::string& tresc) {
  return id + bajty(static_cast<std::uint32_t>(tresc.size())) + tresc +
         std::string(tresc.size() % 2, '\0');
}

// The block size is given apart from channels and bits, so that headers which contradict
// themselves can be made. For 8 to 64 bits it is the number of bytes in a frame.
std::string fmt(std::uint16_t tag, std::uint16_t kanalow, std::uint16_t blok, std::uint16_t bity,
                const std::string& dalej = {}) {
  return czesc("fmt ", bajty(tag) + bajty(kanalow) + bajty(48000U) + bajty(48000U * blok) +
                           bajty(blok) + bajty(bity) + dalej);
}

// As the second half of an extensible format, up to the tag of the samples.
std::string rozszerzenie(std::uint16_t tag) { return "\x16\0\x10\0\0\0\0\0"s + bajty(tag); }

class Wav : public testing::Test {
 protected:
  const KatalogProbny katalog;
  const fs::path plik = katalog / "a.wav";
};

TEST_F(Wav, SamplesOfEveryKindAreRead) {
  const std::string pcm = fmt(1, 1, 2, 16);
  // Samples of 8 bits are unsigned around 128, wider integers are signed, and 12 bits are scaled
  // by their 16-bit container. In the cut off file the size says 255, but of 3 bytes only one
  // whole frame is read. A data size of 0 means that samples run to the end of the file.
  struct {
    std::string nazwa, tresc;
    std::vector<float> probki;
  } przypadki[] = {
      {"8 bit", fmt(1, 1, 1, 8) + czesc("data", "\x00\x80\xff"s), {-1, 0, 127 / 128.F}},
      {"16 bit", pcm + czesc("data", "\x00\x80\x00\x40"s), {-1, 0.5}},
      {"24 bit", fmt(1, 1, 3, 24) + czesc("data", "\x00\x00\x80\x00\x00\x40"s), {-1, 0.5}},
      {"32 bit", fmt(1, 1, 4, 32) + czesc("data", "\x00\x00\x00\xc0"s), {-0.5}},
      {"float", fmt(3, 1, 4, 32) + czesc("data", bajty(1.5F)), {1.5}},
      {"double", fmt(3, 1, 8, 64) + czesc("data", bajty(0.1)), {0.1F}},
      {"12 bit in containers of 16", fmt(1, 1, 2, 12) + czesc("data", "\x00\x40"s), {0.5}},
      {"extensible", fmt(0xFFFE, 1, 4, 32, rozszerzenie(3)) + czesc("data", bajty(2.F)), {2}},
      {"after an odd chunk", czesc("LIST", "abc") + pcm + czesc("data", "\x00\x40"s), {0.5}},
      {"cut off", pcm + "data\xff\0\0\0\x00\x40\x00"s, {0.5}},
      {"never finished", pcm + "data\0\0\0\0\x00\x40"s, {0.5}},
  };
  for (const auto& [nazwa, tresc, probki] : przypadki) {
    // The RIFF size is left at 0, so reading can't depend on it.
    zapisz(plik, "RIFF\0\0\0\0WAVE"s + tresc);
    EXPECT_THAT(CzytnikWav(plik).czytaj(0, 100), ElementsAre(probki)) << nazwa;
  }
}

TEST_F(Wav, ABadFileIsNamedWithWhatIsWrong) {
  const std::string riff = "RIFF\0\0\0\0WAVE"s, rf64 = "RF64\0\0\0\0WAVE"s;
  // Two channels of 16 bits need blocks of 4, so 3 is damage. Tag 0xFFFE without its extension is
  // reported under its own number, 65534. The last ds64 promises 28 bytes and has none.
  struct {
    std::string tresc, powod;
  } przypadki[] = {
      {"RIFF\0\0\0\0WAV"s, "za krótki na WAV"},
      {"RIFX\0\0\0\0WAVE"s, "to nie jest WAV"},
      {riff + fmt(1, 1, 2, 16), "brak danych w WAV"},
      {riff + czesc("data", "ab"), "dane przed fmt"},
      {riff + czesc("fmt ", "short"), "uszkodzony fmt"},
      {riff + fmt(1, 0, 2, 16) + czesc("data", ""), "uszkodzony fmt"},
      {riff + fmt(1, 2, 3, 16) + czesc("data", ""), "uszkodzony fmt"},
      {riff + fmt(85, 1, 2, 16) + czesc("data", ""), "nieobsługiwany format 85/16 bit"},
      {riff + fmt(0xFFFE, 1, 4, 32) + czesc("data", ""), "nieobsługiwany format 65534/32 bit"},
      {riff + fmt(3, 1, 2, 16) + czesc("data", ""), "nieobsługiwany format 3/16 bit"},
      {rf64 + fmt(1, 1, 2, 16) + "data\xff\xff\xff\xff"s, "RF64 bez ds64"},
      {rf64 + "ds64\x1c\0\0\0"s, "uszkodzony ds64"},
  };
  for (const auto& [tresc, powod] : przypadki) {
    zapisz(plik, tresc);
    EXPECT_THAT([&] { naglowek_wav(plik); }, ThrowsMessage<Blad>(plik.string() + ": " + powod));
  }
  EXPECT_THROW(naglowek_wav(katalog / "brak.wav"), Blad);
}

TEST_F(Wav, SamplesBeyondFourGibibytesAreFound) {
  const std::uint64_t ramek = 3'000'000'000;
  // In RF64 a 32-bit size of all ones sends the reader to ds64, here to 6'000'000'000 bytes. The
  // sample count there is 0, so the frames must come from the size of the data.
  zapisz(plik, "RF64\xff\xff\xff\xffWAVE"s +
                   czesc("ds64", bajty(0ULL) + bajty(2 * ramek) + bajty(0ULL)) + fmt(1, 1, 2, 16) +
                   "data\xff\xff\xff\xff"s);
  const auto poczatek = fs::file_size(plik);
  fs::resize_file(plik, poczatek + 2 * ramek);  // a hole, which takes no room
  CzytnikWav czytnik(plik);
  EXPECT_EQ(czytnik.ramek(), 3'000'000'000);
  EXPECT_TRUE(czytnik.naglowek().kompletny());
  // Only two frames are left from here, and a read past the end is shortened rather than refused.
  EXPECT_THAT(czytnik.czytaj(2'999'999'998, 100), ElementsAre(ElementsAre(0, 0)));
  EXPECT_THAT(czytnik.czytaj(3'000'000'000, 1), ElementsAre(ElementsAre()));
}

TEST_F(Wav, WrittenFilesMatchToTheByte) {
  // Full scale 1 would be 32768, one too many for 16 bits, and becomes 32767. Half a step below
  // zero is written as -1 in 16 bits, but is exactly -128 in 24. Bytes go frame by frame, so 1 is
  // followed by 0.5 of the other channel.
  const Dzwiek dzwiek{{{1, -1}, {0.5, -0.5F / 32768}}, 48000};
  zapisz_wav(dzwiek, FormatProbek::calkowite16, plik);
  EXPECT_EQ(caly_plik(plik), "RIFF"s + bajty(44U) + "WAVE" + fmt(1, 2, 4, 16) + "data" + bajty(8U) +
                                 "\xff\x7f\x00\x40\x00\x80\xff\xff"s);
  zapisz_wav(dzwiek, FormatProbek::calkowite24, plik);
  EXPECT_TRUE(caly_plik(plik).ends_with("\xff\xff\x7f\x00\x00\x40\x00\x00\x80\x80\xff\xff"s));
  zapisz_wav(Dzwiek{{{0.1F}}, 48000}, FormatProbek::zmiennoprzecinkowe32, plik);
  EXPECT_TRUE(caly_plik(plik).ends_with(fmt(3, 1, 4, 32) + "data" + bajty(4U) + bajty(0.1F)));

  // Expected to be too long for plain WAV.
  PisarzWav pisarz(plik, {1, 48000, FormatProbek::calkowite16}, 1ULL << 32,
                   PisarzWav::Dlugosc::spodziewana);
  pisarz.dopisz(Kanaly{{0.5}});
  // Finishing puts in the real sizes, though 2^32 frames were expected and one came. The file
  // stays RF64 and has 82 bytes, of which 74 follow the first 8.
  pisarz.zakoncz();
  EXPECT_EQ(caly_plik(plik),
            "RF64\xff\xff\xff\xffWAVE" +
                czesc("ds64", bajty(74ULL) + bajty(2ULL) + bajty(1ULL) + bajty(0U)) +
                fmt(1, 1, 2, 16) + "data\xff\xff\xff\xff\x00\x40"s);
}

TEST_F(Wav, LongSoundsSurviveTheRoundTrip) {
  Dzwiek dzwiek{{std::vector<float>(300'001), std::vector<float>(300'001)}, 44100};
  // Floats hold whole numbers exactly up to 2^24, so each frame carries its own index and a lost,
  // doubled or swapped one shows up.
  for (std::size_t i = 0; i < dzwiek.ramek(); ++i) {
    dzwiek.kanaly[0][i] = static_cast<float>(i);
    dzwiek.kanaly[1][i] = -static_cast<float>(i);
  }
  DzwiekWPamieci zrodlo(dzwiek);
  zapisz_wav(zrodlo, FormatProbek::zmiennoprzecinkowe32, plik);
  CzytnikWav czytnik(plik);
  EXPECT_EQ(czytnik.czestotliwosc(), 44100U);
  EXPECT_TRUE(czytnik.naglowek().kompletny());
  EXPECT_EQ(czytnik.czytaj(0, 1 << 20), dzwiek.kanaly);
  EXPECT_THAT(czytnik.czytaj(299'999, 1), ElementsAre(ElementsAre(299'999), ElementsAre(-299'999)));
}

TEST_F(Wav, AFailedWriteLeavesTheOldFileAndNothingElse) {
  zapisz(plik, "the old file");
  const FormatWav format{1, 48000, FormatProbek::zmiennoprzecinkowe32};
  // Ten mono float frames are promised, which is 40 bytes. One frame more is refused, and one
  // fewer fails at the end with 36 of 40.
  const auto blad = [&](std::size_t ramek) -> std::string {
    try {
      PisarzWav pisarz(plik, format, 10);
      pisarz.dopisz(Kanaly{std::vector<float>(ramek)});
      pisarz.zakoncz();
    } catch (const BladZapisuWav& blad) {
      return blad.powod().tekst();
    }
    return {};
  };
  EXPECT_EQ(blad(11), "więcej próbek niż w nagłówku");
  EXPECT_EQ(blad(9), "zapisano 36 z 40 bajtów");
  // The channel count has 16 bits in the header, so 65536 doesn't fit.
  EXPECT_THROW(PisarzWav(plik, {65536, 48000}, 0), BladZapisuWav);
  // The rate itself fits in 32 bits, but the bytes per second of two channels don't.
  EXPECT_THROW(PisarzWav(plik, {2, 4'000'000'000}, 0), BladZapisuWav);
  // At 4 bytes a frame this is 2^64, which would wrap round to 0 in 64 bits.
  EXPECT_THROW(PisarzWav(plik, format, 1ULL << 62), BladZapisuWav);
  { PisarzWav(plik, format, 10).dopisz(Kanaly{{1, 2, 3}}); }
  // A sound without channels writes nothing and keeps the old file, as does the writer above that
  // was dropped before it was finished.
  zapisz_wav(Dzwiek{}, FormatProbek::calkowite16, plik);
  EXPECT_EQ(caly_plik(plik), "the old file");
  // No temporary file may stay in the folder after the failures.
  EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), ElementsAre(plik));
}

}  // namespace
}  // namespace muravel
