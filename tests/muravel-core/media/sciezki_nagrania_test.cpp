/*
 * Reads pieces of recordings through SciezkiNagrania and compares them with the same file decoded
 * from start to end by dekoduj_dzwiek. The fixture writes fifteen seconds of rising tones, and
 * ffmpeg turns them into the container and codec each test needs. As the tones change all the
 * time, a piece taken from a wrong place shows up as a large difference. The order of reads
 * matters within a test, because the reader keeps its position and recent sound between calls;
 * skokow() tells how often it had to jump.
 */
#include "media/sciezki_nagrania.h"

#include <gmock/gmock.h>

#include <bit>
#include <cmath>

#include "audio/wav.h"
#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "polecenia.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// One second in frames, so that 9 * s / 2 is the place at 4.5 seconds.
constexpr std::int64_t s = 48000;

constexpr const char* obraz = "-f lavfi -i testsrc=size=32x32:rate=10:duration=15";

// Rising tones never repeat: a sample tells its place.
Dzwiek rosnace_tony() {
  Dzwiek dzwiek{Kanaly(2, std::vector<float>(15 * s)), s};
  for (std::size_t i = 0; i < dzwiek.ramek(); ++i) {
    const double t = double(i) / s;
    // The pitch is the derivative of t * (150 + 9 * t), that is 150 + 18 * t: it climbs from 150
    // Hz to 420 Hz in 15 seconds. The other channel climbs from 220 Hz to 430 Hz, so swapped
    // channels are noticed too.
    dzwiek.kanaly[0][i] = float(0.4 * std::sin(2 * M_PI * t * (150 + 9 * t)));
    dzwiek.kanaly[1][i] = float(0.4 * std::sin(2 * M_PI * t * (220 + 7 * t)));
  }
  return dzwiek;
}

class Nagranie : public testing::Test {
 protected:
  Nagranie() { zapisz_wav(rosnace_tony(), FormatProbek::calkowite16, katalog_ / "tony.wav"); }

  fs::path nagranie(const std::string& nazwa, const std::string& opcje) const {
    ffmpeg(opcje, katalog_ / nazwa);
    return katalog_ / nazwa;
  }

  // Must stand before `tony`, whose initializer already uses the folder.
  const KatalogProbny katalog_;
  const std::string tony = "-i " + (katalog_ / "tony.wav").string();
};

// A number as Matroska writes it: its first byte tells the length. Moves `i` behind it.
std::uint64_t liczba_ebml(const std::string& dane, std::size_t& i, bool ze_znacznikiem) {
  const auto bajt = [&](std::size_t k) { return static_cast<std::uint8_t>(dane.at(k)); };
  // The zero bits in front tell how many bytes follow the first one. For 40 02 there is one, so
  // the number takes two bytes.
  const int reszta = std::countl_zero(bajt(i));
  // Identifiers keep the length marker, as the constants compared with them do. Sizes lose it: 40
  // 02 gives 0x40 & 0x3F = 0, then 0 << 8 | 2 = 2.
  std::uint64_t liczba = ze_znacznikiem ? bajt(i) : bajt(i) & (0x7F >> reszta);
  for (int k = 0; k < reszta; ++k) liczba = liczba << 8 | bajt(i + 1 + k);
  i += 1 + reszta;
  return liczba;
}

// As some recorders write it: no block of that track counts as a place to begin at.
void bez_miejsc_do_skoku(const fs::path& plik, int sciezka) {
  constexpr std::uint64_t segment = 0x18538067, klaster = 0x1F43B675, blok = 0xA3;
  std::string dane = caly_plik(plik);
  for (std::size_t i = 0; i < dane.size();) {
    // The identifier must be read first, since each call moves `i` to what follows.
    const std::uint64_t co = liczba_ebml(dane, i, true), rozmiar = liczba_ebml(dane, i, false);
    // Going on without adding the size enters the element. It also makes the size of a segment or
    // cluster irrelevant, which a live recording may leave unknown.
    if (co == segment || co == klaster) continue;  // what it holds comes next
    // A block begins with its track number, here one byte with the marker 0x80, then two bytes of
    // time and one of flags. The top flag marks a keyframe, and clearing it changes no length.
    if (co == blok && dane[i] == char(0x80 | sciezka)) dane[i + 3] &= 0x7F;
    i += rozmiar;
  }
  zapisz(plik, dane);
}

// `od` is the place in `wzor` where `a` should begin. at() throws if `a` reaches past the end of
// `wzor`, while an empty `a` gives 0, so the length has to be checked separately.
double najwieksza_roznica(const Kanaly& a, const Kanaly& wzor, std::int64_t od) {
  double roznica = 0;
  for (std::size_t k = 0; k < a.size(); ++k)
    for (std::size_t i = 0; i < a[k].size(); ++i)
      roznica = std::max<double>(roznica, std::abs(a[k][i] - wzor[k].at(od + i)));
  return roznica;
}

TEST_F(Nagranie, EveryPlaceSoundsAsInTheDecodedTrack) {
  const std::string film = fmt::format("{} {} -map 0 -map 1 -c:v mpeg4 -g 60", obraz, tony);
  const struct {
    const char* nazwa;
    std::string opcje;
    double szum;  // a codec's first frames after a jump differ by so much
  } przypadki[] = {{"aac.mp4", film + " -c:a aac", 3e-3},
                   {"aac.mkv", film + " -c:a aac", 3e-3},
                   {"opus.mkv", film + " -c:a libopus", 1e-2},
                   {"pcm.mov", film + " -c:a pcm_s16le", 0},
                   {"pcm.aiff", fmt::format("{} -c:a pcm_s24be", tony), 0}};
  for (const auto& [nazwa, opcje, szum] : przypadki) {
    SCOPED_TRACE(nazwa);
    const fs::path plik = nagranie(nazwa, opcje);
    EXPECT_TRUE(czytelny_wprost(plik));
    const Dzwiek wzor = dekoduj_dzwiek(plik);
    const auto ramek = static_cast<std::int64_t>(wzor.ramek());
    // The films have their picture as stream 0, and the AIFF file has nothing but sound.
    const std::int32_t strumien = std::string(nazwa).ends_with("aiff") ? 0 : 1;
    SciezkiNagrania sciezki(plik, {strumien}, ramek);
    ASSERT_EQ(std::tuple(sciezki.kanalow(), sciezki.czestotliwosc()), std::tuple(2u, 48000u));
    const auto roznica = [&](std::int64_t od, std::int64_t ile) {
      const Kanaly dzwiek = sciezki.czytaj(od, ile);
      // A read across the end comes back shorter: 5000 frames asked for at ramek - 1000 give 1000.
      EXPECT_EQ(dzwiek[0].size(), std::min(ile, ramek - od));
      return najwieksza_roznica(dzwiek, wzor.kanaly, od);
    };
    // Reading on from the start must give exactly the decoded samples, even with lossy codecs, and
    // without a jump.
    for (std::int64_t od = 0; od < s; od += 5000) EXPECT_EQ(roznica(od, 5000), 0);
    EXPECT_EQ(sciezki.skokow(), 0u);
    // The odd offsets keep these places off the round numbers where blocks of a codec may begin.
    for (const std::int64_t od : {11 * s + 7, 5 * s, 14 * s + 11, s / 3})
      EXPECT_LE(roznica(od, s / 2), szum) << od;
    EXPECT_EQ(roznica(0, s), 0);  // the very beginning again
    EXPECT_LE(roznica(ramek - 1000, 5000), szum);
  }
}

TEST_F(Nagranie, MissingSoundIsSilentWhereverReadingBegins) {
  const std::string film = nagranie(
      "film.mp4", fmt::format("{} {} -map 0 -map 1 -c:v mpeg4 -g 60 -c:a aac", obraz, tony));
  // Packets from second 5 to second 8 or 11 are dropped. With ten pictures a second and -g 60,
  // keyframes fall about every 6 seconds, so one lies inside the gap.
  for (const int koniec : {8, 11}) {
    const std::string z_przerwa = nagranie(
        "b.mp4",
        fmt::format("-i {} -c copy -bsf:a \"noise=drop='between(pts*tb,5,{})'\"", film, koniec));
    for (const fs::path& plik :
         {fs::path(z_przerwa), nagranie("b.mkv", fmt::format("-i {} -c copy", z_przerwa))}) {
      const Dzwiek wzor = dekoduj_dzwiek(plik);
      SciezkiNagrania sciezki(plik, {1}, 15 * s);
      // The starts lie before the gap, across its edges, inside it and behind it, and go both
      // ways, so that silence is reached by reading on as well as by jumping.
      for (const std::int64_t od : {4 * s, 9 * s / 2, 12 * s, 6 * s, 4 * s, 13 * s / 2, 23 * s / 2})
        EXPECT_LE(najwieksza_roznica(sciezki.czytaj(od, s), wzor.kanaly, od), 3e-3) << od;
    }
  }
}

// Playback fell silent at the first jump.
TEST_F(Nagranie, ARecordingWithoutAnyIndexIsHeardEverywhere) {
  const struct {
    const char* nazwa;
    std::string opcje;
    // Matroska counts tracks from 1 and the reader counts streams from 0, hence the sciezka - 1
    // below.
    int sciezka;
  } przypadki[] = {
      {"film.mkv", fmt::format("{} {} -map 0 -map 1 -c:v mpeg4 -g 60 -c:a aac", obraz, tony), 2},
      {"dzwiek.mkv", tony + " -c:a aac", 1}};
  for (const auto& [nazwa, opcje, sciezka] : przypadki) {
    SCOPED_TRACE(nazwa);
    // With -live 1 the muxer writes no index of places, and bez_miejsc_do_skoku then takes away
    // the keyframe marks as well.
    const fs::path plik = nagranie(nazwa, opcje + " -live 1");
    bez_miejsc_do_skoku(plik, sciezka);
    const Dzwiek wzor = dekoduj_dzwiek(plik);
    SciezkiNagrania sciezki(plik, {sciezka - 1}, static_cast<std::int64_t>(wzor.ramek()));
    for (const std::int64_t od : {11 * s + 7, 5 * s, 14 * s})
      EXPECT_LE(najwieksza_roznica(sciezki.czytaj(od, s / 2), wzor.kanaly, od), 3e-3) << od;
  }
}

// A jump landed up to 22 ms beside the place.
TEST_F(Nagranie, BlocksOfDifferentLengthsKeepTheirPlaces) {
  // Loud for 0.02 of every 0.31 seconds and quiet between. Such sudden changes make Vorbis switch
  // between long and short blocks.
  const std::string stuki = "-af \"volume='if(lt(mod(t,0.31),0.02),1,0.05)':eval=frame\"";
  const fs::path plik = nagranie("a.webm", fmt::format("{} {} -c:a libvorbis", tony, stuki));
  const Dzwiek wzor = dekoduj_dzwiek(plik);
  SciezkiNagrania sciezki(plik, {0}, 15 * s);
  for (std::int64_t od = 14 * s; od > 0; od -= 2 * s / 3) {
    // Reads one frame at least 7 seconds away from `od`, at the start or at second 14.
    sciezki.czytaj(od < 7 * s ? 14 * s : 0, 1);  // so that each takes a jump
    EXPECT_LE(najwieksza_roznica(sciezki.czytaj(od, s / 4), wzor.kanaly, od), 1e-3) << od;
  }
}

// A film with people in the middle of its surround sound played in silence.
TEST_F(Nagranie, TheMiddleOfSurroundSoundIsHeard) {
  const fs::path plik =
      nagranie("film.mov", fmt::format("{} -af \"pan=5.1|FC=c0\" -c:a pcm_f32le", tony));
  const Dzwiek wzor = dekoduj_dzwiek(plik);
  ASSERT_EQ(wzor.kanaly.size(), 6U);
  // The tone is in the centre, the third channel of 5.1. It must reach both output channels at
  // 0.7071 of its level.
  const Kanaly slychac = SciezkiNagrania(plik, {0}, 15 * s).czytaj(s, s);
  ASSERT_EQ(slychac.size(), 2U);
  for (std::size_t i = 0; i < s; i += 100)
    ASSERT_NEAR(slychac[1][i], wzor.kanaly[2][s + i] * 0.7071F, 1e-4) << i;
  // Two silent signals would agree as well, so the sound itself is checked too.
  EXPECT_GT(std::ranges::max(slychac[0]), 0.01);
}

TEST_F(Nagranie, OnlyFarPlacesTakeAJump) {
  SciezkiNagrania sciezki(nagranie("a.m4a", fmt::format("{} -c:a aac", tony)), {0}, 15 * s);
  // Gives the number of jumps that this one read added.
  const auto skokow = [&](std::int64_t od) {
    const std::size_t przedtem = sciezki.skokow();
    sciezki.czytaj(od, 1000);
    return sciezki.skokow() - przedtem;
  };
  EXPECT_EQ(skokow(0), 0u);
  // Two seconds ahead are reached by decoding on, while the five seconds to the next place are
  // worth a jump.
  EXPECT_EQ(skokow(2 * s), 0u);
  EXPECT_EQ(skokow(7 * s), 1u);
  EXPECT_EQ(skokow(7 * s - 100), 0u);  // still remembered
  EXPECT_EQ(skokow(3 * s), 1u);
  EXPECT_EQ(skokow(-5), 1u);
  // Behind the end there is only silence to find, once.
  SciezkiNagrania dluzsze(nagranie("b.m4a", fmt::format("{} -t 2 -c:a aac", tony)), {0}, 15 * s);
  for (std::int64_t od = 0; od < 15 * s; od += s) dluzsze.czytaj(od, s);
  EXPECT_LE(dluzsze.skokow(), 1u);
}

TEST_F(Nagranie, TracksAreMixedAndStayTogether) {
  const fs::path plik =
      nagranie("dwie.mkv",
               fmt::format("{0} {0} -filter_complex '[1]volume=0.5,pan=mono|c0=c0[b]' -map 0 -map "
                           "[b] -c:a flac -ar 48000",
                           tony));
  const Dzwiek a = dekoduj_dzwiek(plik, {.strumien = 0}), b = dekoduj_dzwiek(plik, {.strumien = 1});
  SciezkiNagrania sciezki(plik, {0, 1}, 15 * s);
  // The second track is mono and is added to both channels with its own volume.
  const auto sprawdz = [&](std::int64_t od, float ga, float gb) {
    const Kanaly dzwiek = sciezki.czytaj(od, 5000);
    for (std::size_t i = 0; i < 5000; i += 7) {
      const float mono = gb * b.kanaly[0][od + i];
      ASSERT_FLOAT_EQ(dzwiek[0][i], ga * a.kanaly[0][od + i] + mono) << od;
      ASSERT_FLOAT_EQ(dzwiek[1][i], ga * a.kanaly[1][od + i] + mono) << od;
    }
  };
  sprawdz(0, 1, 1);
  // A track without a volume in the list is silent, so `gb` is 0 below.
  sciezki.ustaw_glosnosci(std::vector{0.5F});  // the other one has none
  for (std::int64_t od = 5000; od < 4 * s; od += 5000) sprawdz(od, 0.5F, 0);
  sciezki.ustaw_glosnosci(std::vector{0.5F, 2.0F});
  // The muted track must have kept pace, or it would come back at a wrong place.
  sprawdz(4 * s, 0.5F, 2);
}

TEST_F(Nagranie, WhatCantBeFoundToTheSampleIsExtractedInstead) {
  EXPECT_FALSE(czytelny_wprost(nagranie("a.mp3", tony)));
  // PCM is read directly from MOV and AAC from MKV in the tests above, so it is the pair of
  // container and codec that decides.
  EXPECT_FALSE(czytelny_wprost(nagranie("a.mkv", fmt::format("{} -c:a pcm_s16le", tony))));
  EXPECT_FALSE(czytelny_wprost("nie ma.mp4"));
}

}  // namespace
}  // namespace muravel
