/*
 * Runs the analysis with its default settings, in which one model transcribes and others decide
 * what to cut, on tones that stand for words. The fixture records the notes, builds a new pipeline
 * over the current models folder and returns the result, so a test can change files or the
 * package's JSON between two runs. Cuts are then compared as the numbers of the notes that can
 * still be heard. The last part checks how recognised text becomes words, without a recording.
 */
#include "pipeline/korund.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "audio/wav.h"
#include "foldery.h"
#include "katalog_probny.h"
#include "slowo.h"
#include "tekst_bledu.h"
#include "zmienna_probna.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::Pair;
using testing::StartsWith;

const PostepAnalizy cicho = [](std::string_view, double) {};

// A sentence that is said twice, and one more word.
const std::vector<Nuta> powtorzone = {{0.5, Ton::tak}, {0.9, Ton::nie}, {1.3, Ton::dobrze},
                                      {3.5, Ton::tak}, {3.9, Ton::nie}, {4.3, Ton::dobrze},
                                      {6, Ton::dom}};

// modele_ points at the shared test models until kopiuj_modele is called. A test that changes a
// model or the package's description has to call it first, or it would alter the files that other
// tests read.
class AnalizaKorunda : public testing::Test {
 protected:
  AnalysisResult analizuj(const std::vector<Nuta>& nuty, double trwanie,
                          const UstawieniaAnalizy& ustawienia = {},
                          const PostepAnalizy& postep = cicho) {
    const fs::path plik = katalog_ / "Rozmowa.wav";
    zapisz_wav(Dzwiek{{zagraj(nuty, trwanie, 48000)}, 48000}, FormatProbek::calkowite16, plik);
    // The pipeline is built in each call, after any change to modele_, so it sees the files as the
    // test left them.
    PotokAnalizy potok(modele_, modele_ / "parakeet-onnx",
                       {modele_ / "whisper-fenka4a-onnx", modele_ / "onnx"});
    return uruchom_analize(potok, plik, ustawienia, postep);
  }

  // From now on the models are copies that a test may change.
  void kopiuj_modele() {
    modele_ = katalog_ / "modele";
    fs::copy(modele_probne, modele_, fs::copy_options::recursive);
  }

  void zmien_meta(const char* klucz, const nlohmann::json& wartosc) {
    const fs::path plik = modele_ / "korund8_pakiet/prelan_meta.json";
    // The temporary input stream is closed at the end of this statement, before the output stream
    // below empties the same file.
    nlohmann::json meta = nlohmann::json::parse(std::ifstream(plik));
    meta[klucz] = wartosc;
    std::ofstream(plik) << meta;
  }

  KatalogProbny katalog_;
  fs::path modele_ = modele_probne;
};

// The notes (by number) that can be heard in the cut.
std::vector<std::size_t> slychac(const AnalysisResult& wynik, const std::vector<Nuta>& nuty) {
  std::vector<std::size_t> ktore;
  for (std::size_t i = 0; i < nuty.size(); ++i) {
    // The middle of the note is asked about, since a cut may lie close to its edges.
    const double probka = (nuty[i].kiedy + trwanie_nuty / 2) * double(wynik.sampleRate);
    if (std::ranges::any_of(wynik.segments, [&](const Seg& s) {
          return double(s.r0) <= probka && probka < double(s.r1);
        }))
      ktore.push_back(i);
  }
  return ktore;
}

TEST_F(AnalizaKorunda, TheDefaultAnalysisKeepsTheLastAttempt) {
  std::vector<std::pair<std::string, double>> etapy;
  const AnalysisResult wynik =
      analizuj(powtorzone, 7, {}, [&](std::string_view etap, double ulamek) {
        // Repeated reports of the transcription are folded into the first, so their number doesn't
        // matter. Other stages keep each report, which is why the cut stage appears twice below.
        if (etapy.empty() || etapy.back().first != etap || etap != "transkrypcja")
          etapy.emplace_back(etap, ulamek);
      });
  EXPECT_THAT(wynik.words, ElementsAre(slowo("tak", 0.5), slowo("nie", 0.9), slowo("dobrze", 1.3),
                                       slowo("tak", 3.5), slowo("nie", 3.9), slowo("dobrze", 4.3),
                                       slowo("dom", 6)));
  // Notes 0 to 2 are the first attempt and are gone; 3 to 5 repeat them and stay, as does the
  // separate word 6.
  EXPECT_THAT(slychac(wynik, powtorzone), ElementsAre(3, 4, 5, 6));
  EXPECT_EQ(wynik.modelID, "korund_wew12d");
  // The recording has 48 kHz, but the frames are counted at 16 kHz: (112000 - 400) / 160 + 1 =
  // 698.
  EXPECT_EQ(wynik.prob.size(), (7 * 16000 - 400) / 160 + 1);
  EXPECT_EQ(wynik.thresholds, (Thresholds{0.7, 0.5, 0.25}));
  EXPECT_EQ(wynik.budzet, std::nullopt);
  EXPECT_THAT(etapy,
              ElementsAre(Pair("wczytywanie dźwięku", 0.05), Pair("przygotowanie modelu mowy", 0.1),
                          Pair("transkrypcja", 0.15), Pair("cechy akustyczne", 0.55),
                          Pair("liczenie cięć", 0.75), Pair("liczenie cięć", 0.82),
                          Pair("szczyty fali", 0.92), Pair("gotowe", 1.0)));
}

// Without the second pass Prelan's verdict on each word is the cut.
TEST_F(AnalizaKorunda, ThePackageSaysWhetherThereIsASecondPass) {
  kopiuj_modele();
  // An empty list means no second pass, so its three models may be missing. Once the list names
  // one of them, its absence is an error.
  zmien_meta("korund_drugi", nlohmann::json::array());
  for (const int k : {1, 2, 3}) fs::remove(modele_ / fmt::format("onnx/korund_wew13h_s{}.onnx", k));
  EXPECT_THAT(slychac(analizuj(powtorzone, 7), powtorzone), ElementsAre(3, 4, 5, 6));
  zmien_meta("korund_drugi", {"korund_wew13h_s1"});
  EXPECT_THAT(tekst_bledu([&] { analizuj(powtorzone, 7); }),
              StartsWith("analiza: model: " + (modele_ / "onnx/korund_wew13h_s1.onnx").string()));
}

// The models' stricter opinion here drops both attempts.
TEST_F(AnalizaKorunda, FreeroamIsStricterUnlessTooLittleWouldStay) {
  const UstawieniaAnalizy freeroam{.tryb = "freeroam", .budzet = 0.5};
  // Dropping both attempts would leave just the last word. The result then carries a warning,
  // keeps the cut of the default analysis and reports no budget, although one was set.
  const AnalysisResult za_krotki = analizuj(powtorzone, 7, freeroam);
  EXPECT_TRUE(za_krotki.ostrzezenieSkrotu);
  EXPECT_THAT(slychac(za_krotki, powtorzone), ElementsAre(3, 4, 5, 6));
  EXPECT_EQ(za_krotki.budzet, std::nullopt);

  const std::vector<Nuta> nuty = {{0.5, Ton::tak},   {0.9, Ton::nie},     {2.5, Ton::tak},
                                  {2.9, Ton::nie},   {4.5, Ton::dom},     {4.9, Ton::moze},
                                  {5.3, Ton::potem}, {5.7, Ton::jeszcze}, {6.1, Ton::potem}};
  // Here five other words remain after both attempts are dropped, so the strict cut stands and
  // there is no warning.
  const AnalysisResult ostry = analizuj(nuty, 7, freeroam);
  EXPECT_FALSE(ostry.ostrzezenieSkrotu);
  EXPECT_THAT(slychac(ostry, nuty), ElementsAre(4, 5, 6, 7, 8));
}

TranskrypcjaKorunda transkrypcja(std::vector<SlowoToru> slowa) {
  TranskrypcjaKorunda wynik{.slowa = std::move(slowa),
                            .ustawienia = {.slownik = SlownikKorunda::v4}};
  // One row of embeddings and one log probability belong to each word, so both sizes follow the
  // list of words. They are taken from wynik, because the argument has been moved from.
  wynik.osadzenia.resize(wynik.slowa.size() * TranskrypcjaKorunda::szerokosc_osadzenia, 1);
  wynik.logp_slow.resize(wynik.slowa.size());
  return wynik;
}

// A word's start is a little before its sound: the first one's may lie before the recording. The
// models learned from such times, by which no frame is marked as the word's. The edit has none.
TEST_F(AnalizaKorunda, KeepsAWordThatTheRecordingBeginsWith) {
  const std::vector<Nuta> nuty = {{0, Ton::tak}, {0.3, Ton::nie}, {1, Ton::dom}};
  const AnalysisResult wynik = analizuj(nuty, 2);
  EXPECT_THAT(wynik.words, ElementsAre(slowo("tak", 0), slowo("nie", 0.3), slowo("dom", 1)));
  // The edit gets times that begin with the recording, even if the recogniser put the word before
  // it.
  EXPECT_EQ(wynik.words[0].start, 0);
  EXPECT_EQ(wynik.utterances[0].start, 0);
  EXPECT_THAT(slychac(wynik, nuty), ElementsAre(0, 1, 2));

  kopiuj_modele();
  for (const int k : {1, 2, 3})
    fs::copy_file(modele_ / "onnx/znaki_slow.onnx",
                  modele_ / fmt::format("onnx/korund_wew12d_s{}.onnx", k),
                  fs::copy_options::overwrite_existing);
  // The replaced models return the marks they are given as prob. Frames are 10 ms apart, so frame
  // 10 lies in the first word and frame 110 in the third: the first stays unmarked for its early
  // start, the third is marked.
  const std::vector<float> znaki = analizuj(nuty, 2).prob;
  EXPECT_EQ(znaki.at(10), 0);
  EXPECT_EQ(znaki.at(110), 1);
}

TEST_F(AnalizaKorunda, TakesATranscriptThatIsThere) {
  kopiuj_modele();
  fs::remove_all(modele_ / "whisper-fenka4a-onnx");
  const std::vector<Nuta> nuty = {{0.5, Ton::tak}};
  // The speech model is gone, so these words can come just from the given transcript. The start at
  // 0.457 is moved to the sound at 0.5, and the bracketed event gives no word.
  const TranskrypcjaKorunda gotowa = transkrypcja({{"Tak.", 0.457, 0.79}, {"(inhale)", 1, 1.2}});
  EXPECT_THAT(analizuj(nuty, 2, {.transkrypcja_korundu = gotowa}).words,
              ElementsAre(slowo("Tak.", 0.5)));
  EXPECT_EQ(tekst_bledu([&] { analizuj(nuty, 2); }),
            "analiza: brak modelu mowy Korunda w " + (modele_ / "whisper-fenka4a-onnx").string());
}

TEST_F(AnalizaKorunda, SilenceAndNoiseHaveNoWords) {
  const AnalysisResult wynik = analizuj({}, 2);
  EXPECT_THAT(wynik.words, testing::IsEmpty());
  EXPECT_THAT(wynik.segments, testing::IsEmpty());
  EXPECT_EQ(wynik.prob.size(), 198u);
  // 0.01 s is 160 samples at 16 kHz, less than one window of 400, so there is no frame. The 2 s
  // above give 31600 / 160 + 1 = 198.
  EXPECT_THAT(analizuj({}, 0.01).prob, testing::IsEmpty());
}

// What was recognised in hours was lost when a diagnostic line couldn't be written.
TEST_F(AnalizaKorunda, GoesOnWithoutAConsole) {
  kopiuj_modele();
  zmien_meta("drugi_granice", true);
  const ZmiennaProbna czas("MURAVEL_CZAS", "1");
  // Writes to /dev/full fail as on a full disk. The real stderr is kept in konsola and put back
  // before both descriptors are closed, or later messages of the test program would be lost too.
  const int konsola = dup(STDERR_FILENO), pelny = open("/dev/full", O_WRONLY);
  dup2(pelny, STDERR_FILENO);
  EXPECT_NO_THROW(analizuj({}, 1));
  dup2(konsola, STDERR_FILENO);
  close(pelny);
  close(konsola);
}

TEST(SlowaZTranskrypcji, EventsAreNoWords) {
  // An event is text wholly in brackets, whatever spaces or full stop surround it. "laugh."
  // without brackets and "(a) b" with text after them remain words. The single confidence fills
  // both conf and min_conf, and is 1 where none was given.
  const std::vector<SlowoToru> slowa = {
      {" (laugh).", 0, 1}, {"laugh.", 1, 2, 0.5}, {"(a) b", 2, 3}};
  EXPECT_EQ(slowa_korundu(slowa),
            (std::vector<Word>{{"laugh.", 1, 2, 0.5, 0.5}, {"(a) b", 2, 3, 1, 1}}));
}

}  // namespace
}  // namespace muravel
