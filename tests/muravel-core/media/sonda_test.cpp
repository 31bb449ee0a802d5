/*
 * Makes short recordings with ffmpeg and checks what sonduj says about them, against known values
 * or against ffprobe reading the same file. The option strings below belong together: obraz is
 * input 0, dwa_dzwieki gives inputs 1 and 2, and dwie_sciezki picks them by these numbers, so the
 * order in which they are joined matters. Other tests damage bytes of a finished file to see which
 * error text comes out and how much is read before giving up. The time of recording and the
 * description of a track in words are checked on their own.
 */
#include "media/sonda.h"

#include <gmock/gmock.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "polecenia.h"
#include "pudelko_probne.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using Json = nlohmann::json;

const std::string obraz = "-f lavfi -i testsrc2=s=64x48:r=30000/1001:d=1 ";
// The two sounds differ in rate and length, so a mix-up of the tracks shows in the comparison.
const std::string dwa_dzwieki = "-f lavfi -i sine=r=48000:d=1 -f lavfi -i sine=r=44100:d=0.7 ";
// The second sound becomes stereo. One track has just a language and the other just a title, so
// each of them is also tested when absent.
const std::string dwie_sciezki =
    "-map 0 -map 1 -map 2 -ac:a:1 2 -metadata:s:a:0 language=pol -metadata:s:a:1 title=Gość ";

Json ffprobe(const std::filesystem::path& plik) {
  return Json::parse(wynik_polecenia(
      fmt::format("ffprobe -v error -show_format -show_streams -of json '{}'", plik.string())));
}

std::optional<std::string> znacznik(const Json& strumien, const char* klucz) {
  // A stream without tags has no such key at all, so an empty object takes its place.
  const Json znaczniki = strumien.value("tags", Json::object());
  return znaczniki.contains(klucz) ? std::optional(znaczniki[klucz].get<std::string>())
                                   : std::nullopt;
}

void porownaj_dzwiek(const StrumienAudio& nasz, const Json& ich) {
  EXPECT_EQ(nasz.indeks, ich["index"]);
  // ffprobe writes the sample rate and the bit rate as text, but the index and the number of
  // channels as numbers.
  EXPECT_EQ(std::to_string(nasz.czestotliwosc), ich["sample_rate"].get<std::string>());
  EXPECT_EQ(nasz.kanalow, ich["channels"]);
  EXPECT_EQ(nasz.jezyk, znacznik(ich, "language"));
  EXPECT_EQ(nasz.tytul, znacznik(ich, "title"));
  // A missing bit rate becomes an empty text on both sides, so both must lack it together.
  EXPECT_EQ(nasz.przeplywnosc ? std::to_string(*nasz.przeplywnosc) : "",
            ich.value("bit_rate", std::string()));
  EXPECT_EQ(nasz.skompresowany, !ich["codec_name"].get<std::string>().starts_with("pcm_"));
}

void porownaj_obraz(const StrumienWideo& nasz, const Json& ich) {
  EXPECT_EQ(nasz.szerokosc_zapisu, ich["width"]);
  EXPECT_EQ(nasz.wysokosc_zapisu, ich["height"]);
  // Compared with the rate given to ffmpeg, as ffprobe writes it as a fraction.
  EXPECT_DOUBLE_EQ(nasz.klatek_na_sekunde, 30000 / 1001.) << ich["avg_frame_rate"];
}

TEST(Sonda, TellsWhereTheSoundBegins) {
  const KatalogProbny katalog;
  const std::string pozny = "-itsoffset 0.5 -f lavfi -i sine=d=1 ";
  for (const char* plik : {"a.mov", "a.mkv", "a.ts"}) {
    ffmpeg(obraz + pozny, katalog / plik);
    EXPECT_NEAR(sonduj(katalog / plik).dzwiek.front().poczatek, 0.5, 0.03) << plik;
    // Now the picture is late and the sound comes first, so its beginning must be 0. The beginning
    // is thus counted from the start of the recording and not from the picture. MPEG-TS shows this
    // best, as its time stamps need not start at zero.
    ffmpeg("-itsoffset 0.5 " + obraz + "-f lavfi -i sine=d=1", katalog / plik);
    EXPECT_NEAR(sonduj(katalog / plik).dzwiek.front().poczatek, 0, 1e-3) << plik;
  }
}

TEST(Sonda, AgreesWithFfprobe) {
  // Input 2 is the 44.1 kHz tone of 0.7 seconds. Without a picture in the map these files hold
  // sound alone.
  const std::string sinus = "-map 2 ";
  const KatalogProbny katalog;
  std::vector<Nagranie> nagrania = {
      {"a.wav", sinus + "-c:a pcm_s24le"},
      {"a.aiff", sinus},
      {"a.caf", sinus + "-c:a alac"},
      {"a.mp3", sinus + "-ac 2"},
      {"a.m4a", sinus},
      {"a.flac", sinus},
      {"a.aac", sinus},
      {"a.mov", dwie_sciezki + "-c:a pcm_s16le"},
      {"a.mp4", dwie_sciezki},
      {"a.mkv", dwie_sciezki + "-c:a:0 flac -c:a:1 libopus -ar:a:1 48000"},
  };
  // The table has bare names. They need their folder before nagraj writes the files, and the loop
  // below uses the full paths.
  for (Nagranie& nagranie : nagrania) nagranie.plik = katalog / nagranie.plik;
  nagraj(obraz + dwa_dzwieki, nagrania);
  for (const auto& [plik, opcje] : nagrania) {
    SCOPED_TRACE(plik);
    const OpisMediow opis = sonduj(plik);
    const Json ich = ffprobe(plik);
    EXPECT_NEAR(opis.trwanie, std::stod(ich["format"]["duration"].get<std::string>()), 1e-6);
    std::size_t sciezek = 0;
    for (const Json& strumien : ich["streams"]) {
      if (strumien["codec_type"] == "video") {
        ASSERT_TRUE(opis.obraz);
        porownaj_obraz(*opis.obraz, strumien);
      } else {
        ASSERT_LT(sciezek, opis.dzwiek.size());
        // `numer` counts the sounds from 1, while `indeks`, compared in porownaj_dzwiek, counts
        // the streams of the file including the picture.
        EXPECT_EQ(opis.dzwiek[sciezek].numer, sciezek + 1);
        porownaj_dzwiek(opis.dzwiek[sciezek++], strumien);
      }
    }
    EXPECT_EQ(opis.dzwiek.size(), sciezek);
    // Only the options that begin with dwie_sciezki map input 0, the picture.
    EXPECT_EQ(opis.obraz.has_value(), opcje.starts_with(dwie_sciezki));
  }
}

TEST(Sonda, DescribesThePictureAndItsTags) {
  const KatalogProbny katalog;
  const auto plik = katalog / "a.mov";
  ffmpeg(obraz + dwa_dzwieki + dwie_sciezki +
             "-c:v prores_ks -pix_fmt yuva444p10le -timecode '01:00:00;00' " +
             "-metadata creation_time=2024-05-17T09:30:00.5Z",
         plik);
  const OpisMediow opis = sonduj(plik);
  // Drop frame leaves out two numbers a minute except in each tenth one: an hour has 108000 - 54 *
  // 2 = 107892 frames.
  EXPECT_EQ(opis.timecode, (Timecode{107892, 30, true, true}));
  EXPECT_EQ(opis.timecode_xmp, std::nullopt);
  EXPECT_TRUE(opis.obraz->alfa);
  EXPECT_EQ(opis.obraz->kodek, "ProRes");
  EXPECT_EQ(czas_utworzenia(plik), 1715938200);  // this container keeps whole seconds

  // What the player of the system does with a turned clip tells where its top is.
  for (const int obrot : {90, 180, 270}) {
    const auto obrocony = katalog / "obrocony.mov";
    // The pictures are copied unchanged and just the tag is written. The tag turns the other way
    // round, so 270 is written to get 90.
    ffmpeg(fmt::format("-i '{}' -map 0:v -map 0:a:0 -c copy -metadata:s:v rotate={}", plik.string(),
                       360 - obrot),
           obrocony);
    const StrumienWideo wideo = *sonduj(obrocony).obraz;
    EXPECT_EQ(wideo.obrot, obrot);
    // A quarter turn swaps the sides, so 64x48 is shown 48 wide. The stored width remains 64.
    EXPECT_EQ(wideo.szerokosc, obrot == 180 ? 64 : 48);
    EXPECT_EQ(wideo.szerokosc_zapisu, 64);
  }
}

// A film whose pictures were all damaged was read to its end, each time.
TEST(Sonda, GivesUpOnPicturesThatTellNothing) {
  const KatalogProbny katalog;
  const auto film = katalog / "a.mov";
  ffmpeg(
      "-f lavfi -i nullsrc=s=320x240:r=50:d=8,noise=alls=100:allf=t -f lavfi -i sine=d=8 "
      "-c:v libx264 -preset ultrafast -qp 20",
      film);
  std::string bajty = caly_plik(film);
  std::istringstream pakiety(wynik_polecenia(
      fmt::format("ffprobe -v error -select_streams v -show_entries packet=size,pos -of csv=p=0 {}",
                  film.string())));
  char przecinek = 0;
  // Each line holds the size and the position of a packet. Zeros of the same length replace it, so
  // the positions in the index stay right and just the pictures are spoiled.
  for (std::size_t ile = 0, od = 0; pakiety >> ile >> przecinek >> od;)
    bajty.replace(od, ile, ile, '\0');
  zapisz(film, bajty);
  const auto przeczytanych = [] {
    // On Linux the first entry here is the number of bytes this process has read so far. The
    // difference of two calls is therefore what sonduj read, and ffprobe, being another process,
    // does not count.
    std::ifstream plik("/proc/self/io");
    std::string nazwa;
    std::uint64_t bajtow = 0;
    plik >> nazwa >> bajtow;
    return bajtow;
  };
  const std::uint64_t przedtem = przeczytanych();
  // The width is still known from the header, although no picture can be decoded.
  EXPECT_EQ(sonduj(film).obraz->szerokosc, 320);
  EXPECT_LT(przeczytanych() - przedtem, std::filesystem::file_size(film) / 2);
}

TEST(Sonda, ACoverIsNoPicture) {
  const KatalogProbny katalog;
  // A cover is stored as a video stream with the mark attached_pic, so the mere presence of such a
  // stream must not count as a picture.
  ffmpeg(
      "-f lavfi -i sine=d=1 -f lavfi -i testsrc2=s=64x48:d=0.04 -map 0 -map 1 -c:v mjpeg "
      "-disposition:v attached_pic",
      katalog / "a.mp3");
  EXPECT_EQ(sonduj(katalog / "a.mp3").obraz, std::nullopt);
}

TEST(Sonda, SaysWhyAFileCannotBeUsed) {
  const KatalogProbny katalog;
  ffmpeg(obraz, katalog / "niemy.mp4");
  ffmpeg(obraz + dwa_dzwieki + dwie_sciezki + "-c:a pcm_s16le", katalog / "a.mov");
  std::string bajty = caly_plik(katalog / "a.mov");
  // ffmpeg writes the index of a MOV file at its end by default, so half of the file cannot be
  // opened.
  zapisz(katalog / "urwany.mov", std::string_view(bajty).substr(0, bajty.size() / 2));
  // Replaces the last "sowt", the codec mark of a PCM track, and so works from the back. The first
  // call spoils the second track and leaves one usable; the second call spoils the first track
  // too. Four letters replace four, so no box changes its size.
  const auto zepsuj = [&] { bajty.replace(bajty.rfind("sowt"), 4, "xyz9"); };
  zepsuj();
  zapisz(katalog / "jedna.mov", bajty);
  zepsuj();
  zapisz(katalog / "zadna.mov", bajty);
  zapisz(katalog / "tekst.wav", "this is no sound");

  const auto blad = [&](const char* nazwa) {
    return tekst_bledu([&] { sonduj(katalog / nazwa); });
  };
  EXPECT_EQ(blad("niemy.mp4"), "„niemy.mp4” has no audio. The app uses audio to calculate cuts.");
  EXPECT_EQ(blad("zadna.mov"),
            "The sound in “zadna.mov” uses the XYZ9 codec, which this computer cannot decode.\n"
            "Supported sound: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Convert the file, for "
            "example to MP4 with AAC sound.");
  const struct {
    char format, bitow;  // as the header of a WAV file says them
    const char* nazwa;
  } dziwne[] = {{1, 40, "40-bit PCM"}, {0x60, 16, "0x0060"}};
  ffmpeg("-f lavfi -i sine=d=0.1 -bitexact", katalog / "dziwny.wav");
  for (const auto& [format, bitow, nazwa] : dziwne) {
    std::string wav = caly_plik(katalog / "dziwny.wav");
    // Byte 20 is the low byte of the format and byte 34 that of the bits per sample. Both are set
    // in each round, because the file changed in the previous round is read again.
    wav[20] = format, wav[34] = bitow;
    zapisz(katalog / "dziwny.wav", wav);
    EXPECT_THAT(blad("dziwny.wav"), testing::HasSubstr(fmt::format("uses the {} codec", nazwa)));
  }
  for (const char* nazwa : {"urwany.mov", "tekst.wav"}) {
    EXPECT_EQ(blad(nazwa),
              fmt::format("Cannot open “{}”. The file may be damaged, incomplete, open in another "
                          "program, or only in OneDrive and not downloaded.\n"
                          "Supported: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC with AAC, MP3, "
                          "PCM, ALAC, FLAC, Opus, Vorbis or AC-3 sound.\n"
                          "Reason: Invalid data found when processing input",
                          nazwa));
  }
  EXPECT_THAT(blad("brak.wav"), testing::EndsWith("Reason: No such file or directory"));

  // One damaged track is no error: it is left out and the sound that can be decoded remains.
  const OpisMediow jedna = sonduj(katalog / "jedna.mov");
  ASSERT_EQ(jedna.dzwiek.size(), 1u);
  EXPECT_EQ(jedna.dzwiek[0].numer, 1u);
  EXPECT_EQ(jedna.dzwiek[0].indeks, 1);
}

TEST(Sonda, ReadsTheTimeOfRecording) {
  struct Przypadek {
    const char* znacznik;
    std::optional<double> wynik;
  };
  // Three rows name one moment: 11:30 at +02:00 and 04:00 at -05:30 are both 09:30 UTC. The start
  // of 1971 is accepted, 365 * 86400 seconds, and the day before it counts as no time. A date
  // without an hour is refused.
  const Przypadek przypadki[] = {
      {"2024-05-17T09:30:00.5Z", 1715938200.5},
      {"2024-05-17 11:30:00+02:00", 1715938200},
      {"2024-05-17T04:00:00-0530", 1715938200},
      {"1971-01-01 00:00:00", 31536000},
      {"1970-12-31T00:00:00", std::nullopt},
      {"2024-13-01T00:00:00", std::nullopt},
      {"2024-05-17", std::nullopt},
      {"yesterday", std::nullopt},
  };
  const KatalogProbny katalog;
  for (const auto& [znacznik, wynik] : przypadki) {
    // FFmpeg opens this text format like a recording, so any tag can be tested without encoding
    // sound.
    zapisz(katalog / "a.meta", fmt::format(";FFMETADATA1\ncreation_time={}\n", znacznik));
    EXPECT_EQ(czas_utworzenia(katalog / "a.meta"), wynik) << znacznik;
  }
  // Unlike sonduj, which throws for a missing file, this gives no value.
  EXPECT_EQ(czas_utworzenia(katalog / "brak.meta"), std::nullopt);
}

TEST(Sonda, DescribesATrackInWords) {
  // The rate is cut to whole kHz, and two channels are called stereo.
  EXPECT_EQ(
      opis_strumienia_audio(
          {.kodek = "AAC", .czestotliwosc = 44100, .kanalow = 2, .jezyk = "pol", .tytul = "Gość"}),
      "Gość, pol, stereo, 44 kHz, AAC");
  // An undetermined language and an empty title leave no gap or comma behind.
  EXPECT_EQ(
      opis_strumienia_audio(
          {.kodek = "PCM", .czestotliwosc = 96000, .kanalow = 6, .jezyk = "und", .tytul = ""}),
      "6 kanałów, 96 kHz, PCM");
}

}  // namespace
}  // namespace muravel
