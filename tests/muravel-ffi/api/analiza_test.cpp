/*
 * Runs whole analyses through the client interface, from a recording on disk to the project that
 * opens afterwards. Each tone is recognised as a word, so the words of a project tell which tracks
 * or clips were heard and in what order. The fixture makes the recordings, starts the analysis,
 * collects the names of its stages and opens the project whose id comes with the last progress
 * message. Some tests change settings that outlast a single call.
 */
#include <gmock/gmock.h>

#include "audio/wav.h"
#include "katalog_probny.h"
#include "media/robocze.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-ffi/klient.h"
#include "pipeline/analiza.h"
#include "project/miejsca.h"
#include "tekst_bledu.h"
#include "tony.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> slowa(const ProjektOtwarty& projekt) {
  std::vector<std::string> slowa;
  for (const Slowo& slowo : projekt.analiza.words) slowa.push_back(slowo.w);
  return slowa;
}

class Analiza : public testing::Test {
 protected:
  // Each recording lasts 3 s at 16 kHz, which is 48000 samples; the clip limits in the tests below
  // rest on that.
  fs::path nagraj(const fs::path& nazwa, const std::vector<Nuta>& nuty) {
    const fs::path plik = katalog_ / nazwa;
    fs::create_directories(plik.parent_path());
    zapisz_wav(Dzwiek{{zagraj(nuty, 3)}, 16000}, FormatProbek::zmiennoprzecinkowe32, plik);
    return plik;
  }

  // A recording with a track for each tone.
  fs::path sciezki(const fs::path& nazwa, const std::vector<Ton>& tony) {
    const fs::path plik = katalog_ / nazwa;
    fs::create_directories(plik.parent_path());
    std::string wejscia, mapy;
    for (std::size_t i = 0; i < tony.size(); ++i) {
      // Track i sounds at 0.5 + i seconds, so the words of mixed tracks follow one another instead
      // of overlapping.
      wejscia += " -i " + nagraj(fmt::format("{}.wav", i), {{0.5 + double(i), tony[i]}}).string();
      mapy += fmt::format(" -map {}", i);
    }
    ffmpeg(wejscia + mapy + " -c copy", plik);
    return plik;
  }

  // The new project as it opens.
  ProjektOtwarty analizuj(const fs::path& plik, OpcjeAnalizy opcje = {}) {
    opcje.tryb = "scripted";
    // A test that names no model gets this one, not the default of the application.
    if (!opcje.modelID) opcje.modelID = "kelpa37f";  // a model of 10 ms frames
    // The list then describes the latest run alone.
    etapy_.clear();
    const auto postepy = zawolaj_strumien<funkcje::analizuj>(plik, NazwaProjektu{"Rozmowa"}, opcje);
    for (const Postep& postep : postepy) etapy_.push_back(postep.etap);
    // The project is expected in the last message; value() throws if it is not there.
    return zawolaj<funkcje::otworz_projekt>(postepy.back().projekt.value().id);
  }

  KatalogProbny katalog_;
  std::vector<std::string> etapy_;
};

TEST_F(Analiza, ARecordingBecomesAProjectWithAFirstEdit) {
  const fs::path wav = nagraj("a.wav", {{0.5, Ton::tak}, {1.5, Ton::dom}}),
                 plik = katalog_ / "a.m4a";
  ffmpeg("-i " + wav.string() + " -ar 44100 -c:a aac", plik);
  // Naming the model from the default settings keeps the helper from putting its own in place.
  const ProjektOtwarty projekt = analizuj(plik, {.modelID = UstawieniaAnalizy().model});
  EXPECT_THAT(slowa(projekt), ElementsAre("tak", "dom"));
  EXPECT_EQ(projekt.info.nazwa, "Rozmowa");
  EXPECT_EQ(projekt.zrodlo, plik.string());
  EXPECT_EQ(projekt.info.modelID, "korund_wew12d");
  // AAC codes sound in blocks of fixed size, so the length need not be exactly 3 s.
  EXPECT_NEAR(projekt.info.trwanie, 3, 0.05);
  EXPECT_EQ(projekt.info.audioTrackID, std::nullopt);
  // The first edit keeps just what the analysis proposed.
  EXPECT_EQ(WspolnaLista<Seg>(projekt.montaz->segments), projekt.analiza.segments);
  EXPECT_THAT(projekt.montaz->segments, testing::SizeIs(2));
  EXPECT_THAT(projekt.montaz->sciezki, IsEmpty());

  EXPECT_EQ(tekst_bledu([&] { analizuj(katalog_ / "a.txt"); }).substr(0, 11), "Cannot open");
}

// When the drive for the projects had gone, the user heard of it after an hour's work.
TEST_F(Analiza, BeginsWithAPlaceForTheProject) {
  const std::string plik = nagraj("a.wav", {});
  // The path of a file cannot serve as a folder for projects.
  zawolaj<funkcje::ustaw_miejsca>(WybraneMiejsca{.projekty = plik});  // no folder
  // The recording does not exist either, so an error about the library proves that the place is
  // checked before the source is opened.
  EXPECT_THAT(tekst_bledu([&] { analizuj("not even opened"); }),
              testing::StartsWith("biblioteka:"));
  // The choice outlasts the call and would make later analyses fail.
  zawolaj<funkcje::ustaw_miejsca>(WybraneMiejsca{});
}

TEST_F(Analiza, HearsTheTracksThatWereChosen) {
  const fs::path plik = sciezki("trzy.mkv", {Ton::tak, Ton::nie, Ton::dom});
  const auto doAnalizy = [](const ProjektOtwarty& projekt) {
    std::vector<bool> wynik;
    for (const SciezkaMontazu& s : projekt.montaz->sciezki) wynik.push_back(s.doAnalizy);
    return wynik;
  };
  // The list of chosen tracks outweighs the single track 1. Track 7 does not exist and is passed
  // over, and the order of the list does not matter.
  const ProjektOtwarty dwie = analizuj(plik, {.audioTrackID = 1, .wybraneSciezki = {2, 7, 0}});
  EXPECT_THAT(slowa(dwie), ElementsAre("tak", "dom"));
  EXPECT_THAT(doAnalizy(dwie), ElementsAre(true, false, true));
  EXPECT_EQ(dwie.info.audioTrackID, std::nullopt);
  // All three tracks are extracted although only two go into the mix; the messages count them from
  // 1.
  EXPECT_EQ(std::vector(etapy_.begin(), etapy_.begin() + 4),
            (std::vector<std::string>{"extracting track 1", "extracting track 2",
                                      "extracting track 3", "mixing tracks"}));

  const ProjektOtwarty jedna = analizuj(plik, {.audioTrackID = 1});
  EXPECT_THAT(slowa(jedna), ElementsAre("nie"));
  EXPECT_THAT(doAnalizy(jedna), ElementsAre(false, true, false));
  EXPECT_EQ(jedna.info.audioTrackID, 1);

  // When none of the chosen tracks exists, the first one is heard.
  const ProjektOtwarty zadna = analizuj(plik, {.wybraneSciezki = {7}});
  EXPECT_THAT(slowa(zadna), ElementsAre("tak"));
}

// The mix was named after the file alone: of two cameras that both wrote C0001 the second got the
// first one's words.
TEST_F(Analiza, RecordingsOfOneNameDoNotShareTheirMix) {
  const fs::path a = sciezki("a/C0001.mkv", {Ton::tak, Ton::nie}),
                 b = sciezki("b/C0001.mkv", {Ton::dom, Ton::potem});
  const auto mix = [&](const fs::path& plik) {
    return slowa(analizuj(plik, {.wybraneSciezki = {0, 1}}));
  };
  // The order matters: a mix reused from the first recording would give its words to the second.
  EXPECT_THAT(mix(a), ElementsAre("tak", "nie"));
  EXPECT_THAT(mix(b), ElementsAre("dom", "potem"));
  for (const auto& wpis : fs::directory_iterator(katalog_roboczy()))
    EXPECT_NE(wpis.path().extension(), ".tmp") << "a mix was left behind";
}

TEST_F(Analiza, JoinsClipsIntoOneRecording) {
  const std::string a = nagraj("a.wav", {{0.5, Ton::tak}}), b = nagraj("b.wav", {{1, Ton::dom}});
  const ProjektOtwarty projekt = analizuj(a, {.klipy = {a, b}});
  EXPECT_THAT(slowa(projekt), ElementsAre("tak", "dom"));
  // The second clip begins after the 3 s of the first, so its tone at 1 s is heard at 4 s.
  EXPECT_NEAR(projekt.analiza.words[1].start, 4, 0.08);
  // The ranges are in samples at 16 kHz, laid end to end: 3 * 16000 = 48000.
  EXPECT_THAT(projekt.info.klipy,
              ElementsAre(FieldsAre("a.wav", a, 0, 48000), FieldsAre("b.wav", b, 48000, 96000)));
  EXPECT_TRUE(projekt.info.zrodloDostepne);
}

// The editor said that it was kept whole, and it was gone.
TEST_F(Analiza, KeepsJoinedClipsWithoutSpeech) {
  const std::string a = nagraj("a.wav", {{0.5, Ton::tak}}), cichy = nagraj("b.wav", {}),
                    c = nagraj("c.wav", {{1, Ton::dom}});
  const ProjektOtwarty projekt = analizuj(a, {.klipy = {a, cichy, c}});
  ASSERT_TRUE(projekt.montaz);
  const std::vector<Seg>& segmenty = projekt.montaz->segments;
  // The silent clip takes up samples 48000 to 96000 and stays as one segment of exactly that
  // range.
  EXPECT_THAT(segmenty, testing::Contains(Seg{48000, 96000}));
  // Segments must stay in time order without overlap, also where the whole clip was put in.
  for (std::size_t i = 1; i < segmenty.size(); ++i) EXPECT_LE(segmenty[i - 1].r1, segmenty[i].r0);
  EXPECT_LT(segmenty.front().r0, 48000);
  EXPECT_GT(segmenty.back().r1, 96000);
}

TEST_F(Analiza, TheProcessorTakesOverFromACardThatNobodyNamed) {
  const fs::path plik = nagraj("a.wav", {{0.5, Ton::tak}});
  // A card named outright is binding: if it fails, the analysis fails, and no switch to the
  // processor is recorded.
  zawolaj<funkcje::ustaw_ort>(std::string("dml"));
  const OpcjeAnalizy niewczytany{.modelID = "wolmar41test"};  // loaded models stay where they are
  EXPECT_THAT(tekst_bledu([&] { analizuj(plik, niewczytany); }), HasSubstr("DirectML"));
  EXPECT_FALSE(zawolaj<funkcje::karta_zawiodla>());

  // With "auto:" the card is only a preference, so the same failure leads to a second try on the
  // processor.
  zawolaj<funkcje::ustaw_ort>(std::string("auto:dml"));
  EXPECT_THAT(slowa(analizuj(plik, niewczytany)), ElementsAre("tak"));
  EXPECT_THAT(etapy_, testing::Contains("retrying on the processor"));
  EXPECT_TRUE(zawolaj<funkcje::karta_zawiodla>());
  // Asking clears the answer, so one failure is reported once.
  EXPECT_FALSE(zawolaj<funkcje::karta_zawiodla>());

  // A further run with this model does not go through the failed attempt again.
  analizuj(plik, niewczytany);
  EXPECT_THAT(etapy_, testing::Not(testing::Contains("retrying on the processor")));
}

TEST_F(Analiza, TellsWhatARecordingHolds) {
  const fs::path plik = katalog_ / "film.mp4";
  ffmpeg(
      "-f lavfi -i testsrc2=s=64x48:r=25:d=1 -f lavfi -i sine=d=1:r=44100 -ac 2 -c:a aac "
      "-metadata:s:a language=pol",
      plik);
  const Sonda film = zawolaj<funkcje::sonda>(plik);
  EXPECT_NEAR(film.trwanie, 1, 0.1);
  EXPECT_EQ(std::tuple(film.wideo, film.szerokosc, film.wysokosc, film.klatki, film.obrot),
            std::tuple(true, 64u, 48u, 25.0, 0));
  // The sound is stream 1 because the picture comes first; the label shortens 44100 Hz to 44 kHz.
  EXPECT_THAT(film.sciezkiAudio, ElementsAre(FieldsAre(1, 1, "pol, stereo, 44 kHz, AAC", 44100, 2,
                                                       std::nullopt, "pol", std::nullopt)));
  EXPECT_EQ(film.domyslnaSciezka, 1);
  EXPECT_FALSE(zawolaj<funkcje::sonda>(nagraj("a.wav", {})).wideo);
}

}  // namespace
}  // namespace muravel
