/*
 * Decodes recordings made on the spot by ffmpeg and compares the samples with those that ffmpeg
 * itself reads from the same file. The tests write into a temporary folder, often change or cut
 * the bytes of a file, and then decode it with the options in question. Beyond plain formats they
 * cover track choice, timing, gaps, early ends, cancelling, damage, false headers and playlists.
 * Where the result can be computed, counts of frames or single samples are checked instead.
 */
#include "media/dekoder_dzwieku.h"

#include <gmock/gmock.h>

#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "muravel-ffi/usluga.h"
#include "polecenia.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using namespace std::string_literals;

// Puts the channels in the order of ffmpeg's raw output: the first sample of every channel, then
// the second. Every channel must have at least ramek() samples.
std::vector<float> przeplecione(const Dzwiek& dzwiek) {
  std::vector<float> probki;
  for (std::size_t i = 0; i < dzwiek.ramek(); ++i) {
    for (const auto& kanal : dzwiek.kanaly) probki.push_back(kanal[i]);
  }
  return probki;
}

// The fixed seed gives the same noise in every run. The second channel is half as loud as the
// first, so swapped or mixed channels don't go unnoticed.
const std::string stereo = "-f lavfi -i 'anoisesrc=d=1:r=48000:s=1,pan=stereo|c0=c0|c1=0.5*c0' ";

TEST(DekoderDzwieku, GivesTheSamplesOfFfmpeg) {
  struct {
    const char* nazwa;
    std::string zapis;
    OpcjeDekodowania opcje = {};
    std::string odczyt = "";  // the same options for ffmpeg
  } przypadki[] = {
      {"a.wav", "-c:a pcm_s24le"},
      {"a.aiff"},
      {"a.caf", "-c:a alac"},
      {"a.mp3", "-ar 44100"},
      {"a.m4a"},
      {"a.flac"},
      {"a.aac"},
      {"a.mkv", "-c:a ac3"},
      {"a.mov", "-c:a pcm_f32le"},
      {"a.mp4"},
      {"a.mka", "-c:a opus -strict -2"},
      {"a.ogg"},
      {"rzadziej.mp3", "", {.czestotliwosc = 16000}, "-ar 16000"},
      {"gesciej.m4a", "", {.czestotliwosc = 96000, .kanalow = 1}, "-ar 96000 -ac 1"},
  };
  const KatalogProbny katalog;
  std::vector<Nagranie> nagrania, probki;
  std::string pliki;
  for (const auto& [nazwa, zapis, opcje, odczyt] : przypadki) {
    const std::string plik = katalog / nazwa;
    pliki += fmt::format("-i '{}' ", plik);
    // probki.size() is read before the entry is added, so it is the number of this file among the
    // inputs collected in `pliki`: 0 for the first, 1 for the second.
    probki.push_back(
        {plik + ".f32", fmt::format("-map {}:a:0 {} -f f32le", probki.size(), odczyt)});
    nagrania.push_back({plik, zapis});
  }
  // The second command reads what the first one wrote, so their order matters. Each handles all
  // formats in a single process.
  nagraj(stereo, nagrania);
  nagraj(pliki, probki);
  for (const auto& przypadek : przypadki) {
    const auto plik = katalog / przypadek.nazwa;
    // The samples must be equal exactly, also after resampling and mixing down.
    EXPECT_TRUE(przeplecione(dekoduj_dzwiek(plik, przypadek.opcje)) ==
                probki_z_bajtow(caly_plik(plik.string() + ".f32")))
        << plik;
  }
}

TEST(DekoderDzwieku, TakesTheChosenTrack) {
  const KatalogProbny katalog;
  const auto plik = katalog / "a.mov";
  ffmpeg("-f lavfi -i testsrc2=s=64x48:d=1 -f lavfi -i sine=440:r=44100:d=1 " + stereo +
             "-map 0 -map 1 -map 2 -c:a pcm_s16le",
         plik);
  // Stream numbers count the picture too: 0 is the video, 1 the 44100 Hz tone, 2 the stereo noise.
  EXPECT_EQ(dekoduj_dzwiek(plik, {.strumien = 1}).czestotliwosc, 44100u);
  EXPECT_EQ(dekoduj_dzwiek(plik, {.strumien = 2}).kanaly.size(), 2u);
  // Neither a negative number, nor the picture, nor one past the last stream is a sound track.
  for (const int indeks : {-1, 0, 3}) {
    EXPECT_EQ(tekst_bledu([&] { dekoduj_dzwiek(plik, {.strumien = indeks}); }),
              fmt::format("ten plik nie ma ścieżki dźwiękowej {}", indeks));
  }
}

// Sound that was there before the first picture used to be lost.
TEST(DekoderDzwieku, BeginsBeforeTheFirstPicture) {
  const KatalogProbny katalog;
  for (const char* nazwa : {"a.mov", "a.mp4", "a.mkv"}) {
    const auto film = katalog / nazwa;
    // An -itsoffset applies only to the input after it: the picture starts at 0.5 s, the noise at
    // 0 and the tone at 0.2 s. The noise is the first sound track and so the one decoded by
    // default.
    ffmpeg(
        "-itsoffset 0.5 -f lavfi -i testsrc2=s=32x32:d=1 -f lavfi -i anoisesrc=d=1:r=48000:s=1 "
        "-itsoffset 0.2 -f lavfi -i sine=d=1 -map 0 -map 1 -map 2 -fps_mode passthrough",
        film);
    EXPECT_NEAR(DekoderDzwieku(film).poczatek(), 0, 0.005) << nazwa;
    EXPECT_EQ(przeplecione(dekoduj_dzwiek(film)), probki_ffmpeg(film)) << nazwa;
  }
}

// All that followed was out of lip sync, to the film's end.
TEST(DekoderDzwieku, MissingSoundIsSilent) {
  const KatalogProbny katalog;
  const std::string caly = katalog / "a.mp4", z_przerwa = katalog / "b.mp4";
  // The pitch rises all the time, so sound that has moved gives other values at the places
  // compared below.
  ffmpeg(
      "-f lavfi -i testsrc2=s=32x32:d=6 -f lavfi -i "
      "\"aevalsrc='0.4*sin(900*t*(1+t))':s=48000:d=6\" "
      "-c:v mpeg4",
      caly);
  // Drops the sound packets between 2 and 3 s without encoding anything again; the remaining ones
  // keep their times, which leaves a hole of a second.
  ffmpeg(fmt::format("-i {} -c copy -bsf:a \"noise=drop='between(pts*tb,2,3)'\"", caly), z_przerwa);
  for (const auto& [film, kopia] : {std::pair(caly, "a.mkv"), {z_przerwa, "b.mkv"}})
    ffmpeg(fmt::format("-i {} -c copy", film), katalog / kopia);
  for (const std::string format : {"mp4", "mkv"}) {
    SCOPED_TRACE(format);
    const std::vector<float> cale = dekoduj_dzwiek(katalog / ("a." + format)).kanaly[0];
    const auto film = katalog / ("b." + format);
    const std::vector<float> probki = dekoduj_dzwiek(film).kanaly[0];
    ASSERT_EQ(probki.size(), cale.size());
    // 2.5 s, the middle of the hole.
    EXPECT_EQ(probki[48000 * 5 / 2], 0);
    // One place before the hole and two after it. The later ones match only if the silence is as
    // long as what is missing.
    for (const std::size_t i : {48000, 48000 * 4, 48000 * 5}) EXPECT_NEAR(probki[i], cale[i], 1e-3);
    // The hole must be filled at the new rate as well: six seconds are about 288000 frames at 48
    // kHz and 96000 at 16 kHz.
    EXPECT_NEAR(dekoduj_dzwiek(film, {.czestotliwosc = 16000}).ramek(), cale.size() / 3, 1);
    // Without filling, the missing second shortens the result by 48000 frames. The hole begins and
    // ends at packet borders, hence the allowance of two packets of 1024.
    EXPECT_NEAR(dekoduj_dzwiek(film, {.bez_przerw = true}).ramek(), cale.size() - 48000, 2048);
  }
}

TEST(DekoderDzwieku, StopsWhereAskedAndWhenCancelled) {
  const KatalogProbny katalog;
  const auto plik = katalog / "a.m4a";
  ffmpeg(stereo, plik);
  const Dzwiek caly = dekoduj_dzwiek(plik);
  const Dzwiek poczatek = dekoduj_dzwiek(plik, {.koniec = 0.7});
  // 0.7 s * 48000 Hz = 33600 frames, which lies inside a packet, so the last one has to be cut.
  ASSERT_EQ(poczatek.ramek(), 33600u);
  EXPECT_TRUE(std::ranges::equal(poczatek.kanaly[1], std::span(caly.kanaly[1]).first(33600)));
  // An end beyond the sound changes nothing.
  EXPECT_EQ(dekoduj_dzwiek(plik, {.koniec = 60}).ramek(), caly.ramek());

  int pytan = 0;
  EXPECT_EQ(
      tekst_bledu([&] { dekoduj_dzwiek(plik, {.przerwanie = [&] { return ++pytan == 3; }}); }),
      "export cancelled");
  // After the first yes there is no further question.
  EXPECT_EQ(pytan, 3);
}

// Podcast tools join files of any rates: silence came between them, as long as the rates were
// apart.
TEST(DekoderDzwieku, APartAtAnotherRateFollowsAtOnce) {
  const KatalogProbny katalog;
  std::string razem;
  for (const int hz : {32000, 48000}) {
    // Leaves out the header frame that would state the length of the first part alone.
    ffmpeg(fmt::format("-f lavfi -i sine=d=5:r={} -write_xing 0", hz), katalog / "a.mp3");
    razem += caly_plik(katalog / "a.mp3");
  }
  zapisz(katalog / "b.mp3", razem);
  // The whole takes the rate of the first part: 10 s at 32000 Hz. Were the second part not
  // resampled, there would be 5 * 32000 + 5 * 48000 = 400000 frames.
  EXPECT_NEAR(dekoduj_dzwiek(katalog / "b.mp3").ramek(), 10 * 32000, 4000);
}

// A field recorder's ten microphones have no places in space, so FFmpeg alone can't mix them.
TEST(DekoderDzwieku, AveragesMicrophonesThatHaveNoPlaces) {
  const KatalogProbny katalog;
  ffmpeg("-f lavfi -i 'aevalsrc=0.1|0.2|0.3|0.4|0.5|0.1|0.2|0.3|0.4|0.5:d=0.1' -c:a pcm_f32le",
         katalog / "a.wav");
  const Dzwiek osobno = dekoduj_dzwiek(katalog / "a.wav");
  ASSERT_EQ(osobno.kanaly.size(), 10u);
  EXPECT_FLOAT_EQ(osobno.kanaly[8][100], 0.4f);
  // The plain mean of all ten: 2 * (0.1 + 0.2 + 0.3 + 0.4 + 0.5) / 10 = 0.3.
  EXPECT_FLOAT_EQ(dekoduj_dzwiek(katalog / "a.wav", {.kanalow = 1}).kanaly[0][100], 0.3f);
}

// Podcast tools join MP3 files end to end, tags and all; recorders lose power in mid-packet.
TEST(DekoderDzwieku, PassesOverDamage) {
  const KatalogProbny katalog;
  std::vector<Nagranie> nagrania;
  for (const char* nazwa : {"a.mp3", "a.aac", "a.flac", "a.wav", "a.mkv"})
    nagrania.push_back({katalog / nazwa, "-metadata title=x"});
  nagraj(stereo, nagrania);
  for (const auto& [plik, opcje] : nagrania) {
    const std::string bajty = caly_plik(plik);
    const std::string_view caly = bajty;
    // Ends the file in the middle of its data. The measure is what ffmpeg still gets out of the
    // same damaged file.
    zapisz(plik, caly.substr(0, caly.size() - 301));
    EXPECT_TRUE(przeplecione(dekoduj_dzwiek(plik)) == probki_ffmpeg(plik)) << plik;
    if (plik.extension() != ".mp3") continue;
    // Uses the uncut bytes, so the tags of the second copy land in the middle of the sound.
    zapisz(plik, bajty + bajty);
    EXPECT_TRUE(przeplecione(dekoduj_dzwiek(plik)) == probki_ffmpeg(plik)) << plik;
  }

  // One packet whose header names no known rate, or whose few bytes announce a long list.
  const auto plik = katalog / "cisza.aac";
  ffmpeg("-f lavfi -i anullsrc=d=1", plik);
  const std::string caly = caly_plik(plik);
  // Looks for the two bytes that open an ADTS packet, from the middle on, so that there are good
  // packets on both sides. Such a header is seven bytes long: offset 2 is inside it, offset 7 is
  // the first byte of the contents.
  const std::size_t pakiet = caly.find("\xff\xf1", caly.size() / 2);
  for (const auto& [miejsce, zle] : {std::pair{2, "\x7c"s}, {7, "\xbf\xff\xff\xff"s}}) {
    std::string bajty = caly;
    bajty.replace(pakiet + miejsce, zle.size(), zle);
    zapisz(plik, bajty);
    EXPECT_TRUE(przeplecione(dekoduj_dzwiek(plik)) == probki_ffmpeg(plik)) << miejsce;
  }
}

// A file of a few bytes that claims a day of sound: the room for it isn't taken.
TEST(DekoderDzwieku, TakesNoMemoryForWhatAHeaderClaims) {
  const KatalogProbny katalog;
  const auto plik = katalog / "a.flac";
  ffmpeg("-f lavfi -i sine=d=0.1:r=48000", plik);
  std::string bajty = caly_plik(plik);
  // All ones make 2^36 - 1 samples, the most the field can hold. The upper half of byte 21 belongs
  // to the sample size and is all ones for 16 bits anyway.
  bajty.replace(21, 5, "\xff\xff\xff\xff\xff");  // the count of samples
  bajty[21] = '\xff';
  zapisz(plik, bajty);
  const DekoderDzwieku dekoder(plik);
  // The estimate is bounded by the file's size, at most 64 frames for each byte, whatever the
  // header says.
  EXPECT_LT(dekoder.spodziewanych_ramek(), 64 * bajty.size() + 1);
  // The real 0.1 s at 48000 Hz still comes out whole.
  EXPECT_EQ(dekoduj_dzwiek(plik).ramek(), 4800u);

  // One sample a second: at 16 kHz a small file would take gigabytes.
  ffmpeg("-f lavfi -i sine=d=0.1:r=48000", katalog / "a.wav");
  bajty = caly_plik(katalog / "a.wav");
  // The sample rate, with the lowest byte first. The length is given because the text would
  // otherwise end at its first zero.
  bajty.replace(24, 4, std::string_view("\1\0\0\0", 4));
  zapisz(katalog / "a.wav", bajty);
  EXPECT_THROW(dekoduj_dzwiek(katalog / "a.wav"), BladMediow);
}

TEST(DekoderDzwieku, SaysWhyThereIsNoSound) {
  const KatalogProbny katalog;
  ffmpeg("-f lavfi -i testsrc2=s=64x48:d=1", katalog / "niemy.mp4");
  EXPECT_EQ(tekst_bledu([&] { dekoduj_dzwiek(katalog / "niemy.mp4"); }),
            "„niemy.mp4” has no audio. The app uses audio to calculate cuts.");
  EXPECT_THAT(tekst_bledu([&] { dekoduj_dzwiek(katalog / "brak.wav"); }),
              testing::StartsWith("Cannot open “brak.wav”."));
}

// A playlist named like a recording must not make us fetch what it names, though it is there.
TEST(DekoderDzwieku, OpensNoOtherFiles) {
  const KatalogProbny katalog;
  ffmpeg("-f lavfi -i sine=d=0.1", katalog / "a.ts");
  // Answers every request with real sound, so the playlist would decode if it were followed; the
  // exception shows that it wasn't.
  const Usluga usluga(
      [&](const Zadanie&) { return Usluga::Odpowiedz(200, caly_plik(katalog / "a.ts")); });
  zapisz(katalog / "a.m3u8",
         fmt::format("#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n{}/a.ts\n#EXT-X-ENDLIST\n",
                     usluga.adres()));
  EXPECT_THROW(dekoduj_dzwiek(katalog / "a.m3u8"), BladMediow);

  // These name a neighbouring file that exists, and hide behind the ending of a recording.
  for (const char* lista : {"#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\na.ts\n#EXT-X-ENDLIST\n",
                            "ffconcat version 1.0\nfile a.ts\n"}) {
    zapisz(katalog / "b.wav", lista);
    EXPECT_THROW(dekoduj_dzwiek(katalog / "b.wav"), BladMediow) << lista;
  }
}

}  // namespace
}  // namespace muravel
