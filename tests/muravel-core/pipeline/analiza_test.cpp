/*
 * Runs the whole analysis on short recordings made of known tones, and compares words, cuts,
 * progress, thresholds and error texts with what the tones imply. The fixture writes the sound
 * into a temporary folder and holds a pipeline over the small test models; a test that damages or
 * removes a model works on a copy and builds its own pipeline. Whether a moment survived the cut
 * is asked in seconds, so the same questions fit files of different sample rates.
 */
#include "pipeline/analiza.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <limits>
#include <map>

#include "audio/wav.h"
#include "foldery.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "slowo.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

const PostepAnalizy cicho = [](std::string_view, double) {};

// A model of 10 ms frames.
UstawieniaAnalizy ustawienia(std::string tryb = "scripted") {
  return {.tryb = std::move(tryb), .model = "kelpa37f"};
}

// A segment holds r0 but not r1, and both count samples at the result's own rate: 0.6 s is sample
// 9600 at 16 kHz and 28800 at 48 kHz.
bool zostaje(const AnalysisResult& wynik, double sekunda) {
  const double probka = sekunda * double(wynik.sampleRate);
  return std::ranges::any_of(wynik.segments, [&](const Seg& segment) {
    return double(segment.r0) <= probka && probka < double(segment.r1);
  });
}

// Recordings go to the same Rozmowa.wav, so a later call of nagraj or zapisz replaces the earlier
// file within a test.
class Analiza : public testing::Test {
 protected:
  fs::path nagraj(const std::vector<Nuta>& nuty, double trwanie) {
    return zapisz(zagraj(nuty, trwanie));
  }

  fs::path zapisz(std::vector<float> probki) {
    const fs::path plik = katalog_ / "Rozmowa.wav";
    // 32-bit float keeps values that integer samples couldn't hold, such as the NaN and 1e30 in
    // the test of damaged samples.
    zapisz_wav(Dzwiek{{std::move(probki)}, 16000}, FormatProbek::zmiennoprzecinkowe32, plik);
    return plik;
  }

  // A folder of models that a test may break.
  fs::path kopia_modeli() {
    const fs::path kopia = katalog_ / "modele";
    // A test may ask for a copy several times. The old one goes first, because fs::copy with these
    // options fails on files that exist.
    fs::remove_all(kopia);
    fs::copy(modele_probne, kopia, fs::copy_options::recursive);
    return kopia;
  }

  KatalogProbny katalog_;
  PotokAnalizy potok_{modele_probne, modele_probne / "parakeet-onnx"};
};

TEST_F(Analiza, FindsWordsAndCutsInEveryKindOfFile) {
  const fs::path wav = nagraj({{0.53, Ton::tak}, {1.57, Ton::jeszcze}, {3.25, Ton::dom}}, 4);
  const fs::path m4a = katalog_ / "Rozmowa.m4a", mp4 = katalog_ / "Rozmowa.mp4";
  // Both channels carry the same mono sound, so the words and the peaks should match those of the
  // WAV.
  ffmpeg("-i " + wav.string() + " -ar 44100 -af 'pan=stereo|c0=c0|c1=c0' -b:a 128k", m4a);
  ffmpeg("-f lavfi -i testsrc2=s=64x48:d=4 -i " + wav.string() + " -ar 48000 -c:a aac", mp4);

  for (const auto& [plik, czestotliwosc] : {std::pair(wav, 16000u), {m4a, 44100u}, {mp4, 48000u}}) {
    const AnalysisResult wynik = uruchom_analize(potok_, plik, ustawienia(), cicho);
    EXPECT_THAT(wynik.words,
                ElementsAre(slowo("tak", 0.53), slowo("jeszcze", 1.57), slowo("dom", 3.25)))
        << plik;
    EXPECT_EQ(wynik.name, "Rozmowa");
    EXPECT_EQ(wynik.sampleRate, czestotliwosc);
    EXPECT_NEAR(wynik.duration, 4, 0.05);
    // The step is 5 ms in whole samples: 80 at 16 kHz, 240 at 48 kHz and, rounded down, 220 at
    // 44.1 kHz.
    EXPECT_EQ(wynik.peakStep, czestotliwosc / 200);
    EXPECT_EQ(wynik.lo.size(), wynik.hi.size());
    // However many channels: stereo was drawn 1.41 times as tall.
    EXPECT_NEAR(*std::ranges::max_element(wynik.hi), 63, 4);
    // Three words leave a silence before, between and after them, which makes four; the joins
    // between the three segments make two cuts.
    EXPECT_THAT(wynik.silences, testing::SizeIs(4));
    EXPECT_THAT(wynik.utterances, testing::SizeIs(3));

    EXPECT_THAT(wynik.segments, testing::SizeIs(3));
    for (const double slychac : {0.6, 1.6, 3.3}) EXPECT_TRUE(zostaje(wynik, slychac));
    for (const double cisza : {0.2, 1.2, 2.5}) EXPECT_FALSE(zostaje(wynik, cisza));
    EXPECT_THAT(wynik.cuts, testing::SizeIs(2));
    EXPECT_THAT(wynik.noSpeech, IsEmpty());
    EXPECT_NEAR(wynik.fileConfidence, 0.8, 0.01);
    EXPECT_EQ(wynik.thresholds, (Thresholds{0.7, 0.5, 0.25}));
  }
}

// They became projects of no length.
TEST_F(Analiza, NamesAFileInWhichNothingCanBeDecoded) {
  const auto blad = [&](const fs::path& plik) {
    return tekst_bledu([&] { uruchom_analize(potok_, plik, ustawienia(), cicho); });
  };
  EXPECT_EQ(blad(zapisz({})),
            "analiza: „Rozmowa.wav” has no audio. The app uses audio to calculate cuts.");
  const fs::path plik = katalog_ / "uszkodzone.mov";
  ffmpeg("-f lavfi -i sine=d=1 -c:a aac", plik);
  std::string bajty = caly_plik(plik);
  const std::size_t dzwiek = bajty.find("mdat") + 4;
  // A box in a MOV file starts with a 4-byte size and a 4-byte name. The fill begins after the
  // name mdat and stops 4 bytes before moov, where that box's size begins, so the index stays
  // readable while the encoded sound is ruined. This needs mdat to come before moov.
  std::fill(bajty.begin() + dzwiek, bajty.begin() + bajty.find("moov") - 4, '\xff');
  zapisz_calosc(plik, bajty);
  EXPECT_THAT(blad(plik), StartsWith("analiza: Cannot open “uszkodzone.mov”."));
}

TEST_F(Analiza, ReportsItsStagesAndHearsOnlyWhatItMust) {
  std::vector<std::pair<std::string, double>> etapy;
  const PostepAnalizy postep = [&](std::string_view etap, double ulamek) {
    etapy.emplace_back(etap, ulamek);
  };
  const fs::path plik = nagraj({{0.5, Ton::tak}}, 1);
  UstawieniaAnalizy u = ustawienia();
  uruchom_analize(potok_, plik, u, postep);
  // In a one-second recording each stage reports just its start; the 400 s one in the next test
  // must bring further reports.
  EXPECT_THAT(
      etapy,
      ElementsAre(std::pair("wczytywanie dźwięku", 0.05),
                  std::pair("przygotowanie modelu mowy", 0.1), std::pair("transkrypcja", 0.15),
                  std::pair("cechy akustyczne", 0.55), std::pair("liczenie cięć", 0.75),
                  std::pair("szczyty fali", 0.92), std::pair("gotowe", 1.0)));

  etapy.clear();
  u.slowa = {{.w = "cześć", .start = 0.2, .end = 0.5, .conf = 1, .min_conf = 1}};
  // The recogniser's folder doesn't exist. Words given in the settings take its place, so the
  // stages of preparing the speech model and of transcription are absent from the list.
  PotokAnalizy bez_rozpoznawania(modele_probne, katalog_ / "none");
  const AnalysisResult wynik = uruchom_analize(bez_rozpoznawania, plik, u, postep);
  EXPECT_EQ(wynik.words, u.slowa);
  EXPECT_TRUE(zostaje(wynik, 0.3));
  EXPECT_THAT(etapy,
              ElementsAre(std::pair("wczytywanie dźwięku", 0.05),
                          std::pair("cechy akustyczne", 0.55), std::pair("liczenie cięć", 0.75),
                          std::pair("szczyty fali", 0.92), std::pair("gotowe", 1.0)));
}

TEST_F(Analiza, EveryLongStageMovesOn) {
  const fs::path plik = nagraj({{0.5, Ton::tak}}, 400);
  for (const char* tryb : {"scripted", "freeroam"}) {
    std::map<std::string, std::vector<double>, std::less<>> etapy;
    UstawieniaAnalizy u = ustawienia();
    u.tryb = tryb;
    uruchom_analize(potok_, plik, u, [&](std::string_view etap, double ulamek) {
      etapy[std::string(etap)].push_back(ulamek);
    });
    EXPECT_GT(etapy["cechy akustyczne"].size(), 1) << tryb;
    const std::vector<double>& ciecia = etapy["liczenie cięć"];
    EXPECT_GT(ciecia.size(), 2) << tryb;
    EXPECT_TRUE(std::ranges::is_sorted(ciecia)) << tryb;
    // The next stage, the peaks, starts at 0.92; a larger fraction here would make the progress
    // jump back.
    EXPECT_LT(ciecia.back(), 0.92);
  }
}

TEST_F(Analiza, ManyCutsSetTheirOwnStandard) {
  std::vector<Nuta> nuty;
  // The words lie at 0.5, 1.5 and so on to 15.5 s, so each has silence on both sides within the 17
  // s.
  for (int i = 0; i < 16; ++i) nuty.push_back({i + 0.5, i % 2 ? Ton::tak : Ton::dom});
  const auto progi = [&](const std::vector<Nuta>& nuty) {
    return uruchom_analize(potok_, nagraj(nuty, 17), ustawienia(), cicho).thresholds;
  };
  const Thresholds wlasne = progi(nuty);
  EXPECT_NEAR(wlasne.pewne, 0.8, 0.01);
  EXPECT_NEAR(wlasne.wahanie, 0.8, 0.01);
  // One word fewer is enough to return to the default thresholds, so the two runs stand on either
  // side of the limit.
  nuty.pop_back();
  EXPECT_EQ(progi(nuty), (Thresholds{0.7, 0.5, 0.25}));
}

TEST_F(Analiza, FreeroamDropsTheWeakestUtterance) {
  const fs::path plik = nagraj({{0.53, Ton::tak},
                                {1.57, Ton::dom},
                                {2.53, Ton::nie},
                                {3.57, Ton::potem},
                                {4.53, Ton::dobrze}},
                               5.5);
  const AnalysisResult wynik = uruchom_analize(potok_, plik, ustawienia("freeroam"), cicho);
  // The word at 2.53 s is the one given up for the budget; the moments asked about lie a little
  // after the start of each word.
  EXPECT_FALSE(zostaje(wynik, 2.6));
  for (const double slychac : {0.6, 1.6, 3.6, 4.6}) EXPECT_TRUE(zostaje(wynik, slychac));
  EXPECT_THAT(wynik.budzet, testing::Optional(testing::DoubleNear(0.24, 0.01)));

  UstawieniaAnalizy u = ustawienia("freeroam");
  // A budget of zero gives nothing up, so the word dropped above stays.
  u.budzet = 0;
  EXPECT_TRUE(zostaje(uruchom_analize(potok_, plik, u, cicho), 2.6));
  u.tryb = "Freeroam";  // not the mode
  // Even a budget of 1 changes nothing here: the mode's name is compared with its case, and
  // outside freeroam the budget is neither used nor reported.
  u.budzet = 1;
  const AnalysisResult zwykly = uruchom_analize(potok_, plik, u, cicho);
  EXPECT_TRUE(zostaje(zwykly, 2.6));
  EXPECT_EQ(zwykly.budzet, std::nullopt);
}

TEST_F(Analiza, FreeroamGoesOnWithoutItsHead) {
  const fs::path modele = kopia_modeli();
  fs::remove(modele / "onnx/frhead.onnx");
  PotokAnalizy potok(modele, modele / "parakeet-onnx");
  // Capturing has to begin before the analysis, which writes the message to stderr and then goes
  // on to a result.
  testing::internal::CaptureStderr();
  const AnalysisResult wynik =
      uruchom_analize(potok, nagraj({{0.5, Ton::tak}}, 1), ustawienia("freeroam"), cicho);
  EXPECT_THAT(
      testing::internal::GetCapturedStderr(),
      AllOf(StartsWith("głowica Freeroam niedostępna, ranking akustyczny: glowica Freeroam: "),
            HasSubstr((modele / "onnx/frhead.onnx").string())));
  EXPECT_EQ(wynik.budzet, 0.2);
  EXPECT_TRUE(zostaje(wynik, 0.6));
}

TEST_F(Analiza, NamesTheModelThatIsMissingOrBroken) {
  const fs::path plik = nagraj({{0.5, Ton::tak}}, 1);
  const auto blad = [&](const fs::path& modele) {
    // A new pipeline for each try reads the models from the folder as it is at that moment.
    PotokAnalizy potok(modele, modele / "parakeet-onnx");
    return tekst_bledu([&] { uruchom_analize(potok, plik, ustawienia(), cicho); });
  };
  // The prefix tells the recogniser's files (asr) from the cut model (model), and the path of the
  // file at fault must follow it.
  const struct {
    const char *przedrostek, *plik;
  } przypadki[] = {
      {"analiza: asr: ", "parakeet-onnx/vocab.txt"},
      {"analiza: asr: ", "parakeet-onnx/nemo128.onnx"},
      {"analiza: asr: ", "parakeet-onnx/encoder-model.onnx"},
      {"analiza: asr: ", "parakeet-onnx/decoder_joint-model.onnx"},
      {"analiza: model: ", "onnx/kelpa37f.onnx"},
  };
  for (const auto& [przedrostek, nazwa] : przypadki) {
    const fs::path modele = kopia_modeli(), model = modele / nazwa;
    // Twenty bytes make a broken file and the removal below a missing one; both must be blamed on
    // the same path. The copy is made anew in each round, so the damage of one case doesn't reach
    // the next.
    fs::resize_file(model, 20);
    EXPECT_THAT(blad(modele), StartsWith(przedrostek + model.string()));
    fs::remove(model);
    EXPECT_THAT(blad(modele), StartsWith(przedrostek + model.string()));
  }
  const fs::path modele = kopia_modeli();
  // The encoder keeps its weights in this second file, so encoder-model.onnx is there but can't be
  // loaded alone.
  fs::remove(modele / "parakeet-onnx/encoder-model.onnx.data");
  EXPECT_THAT(blad(modele), HasSubstr("encoder-model.onnx.data"));
}

// A result with such numbers could be stored, but never read again.
TEST_F(Analiza, FailsWhenAModelAnswersWrongly) {
  const fs::path plik = nagraj({{0.5, Ton::tak}}, 1);
  // One second at 16 kHz has (16000 - 400) / 160 + 1 = 98 frames, from a window of 400 samples
  // moved by 160.
  for (const auto& [model, tekst] :
       {std::pair("za_krotki", "analiza: model: prob ma 1 ramek, oczekiwano 98"),
        {"nieliczby", "analiza: model: prob ma wartości, które nie są liczbami"}}) {
    const fs::path modele = kopia_modeli();
    // The faulty model takes the place of kelpa37f, which is the one that ustawienia() names.
    fs::copy_file(modele / "onnx" / fmt::format("{}.onnx", model), modele / "onnx/kelpa37f.onnx",
                  fs::copy_options::overwrite_existing);
    PotokAnalizy potok(modele, modele / "parakeet-onnx");
    EXPECT_EQ(tekst_bledu([&] { uruchom_analize(potok, plik, ustawienia(), cicho); }), tekst);
  }
}

TEST_F(Analiza, HearsPastDamagedSamples) {
  std::vector<float> probki = zagraj({{0.53, Ton::tak}}, 1);
  // Both samples lie in the first 13 ms, well before the word at 0.53 s.
  probki[100] = std::numeric_limits<float>::quiet_NaN();
  probki[200] = 1e30f;
  EXPECT_THAT(uruchom_analize(potok_, zapisz(probki), ustawienia(), cicho).words,
              ElementsAre(slowo("tak", 0.53)));
}

TEST_F(Analiza, ChoosesTheSoundAndTheModel) {
  const fs::path plik = nagraj({{0.5, Ton::tak}}, 1);
  UstawieniaAnalizy u{.model = "no such model", .audioTrackID = 7, .plik_dzwieku = plik};
  // The sound comes from plik_dzwieku, so the recording needn't exist. It still gives the result
  // its name, and the track number is carried into the result.
  const AnalysisResult wynik = uruchom_analize(potok_, "gone/Nagranie.mov", u, cicho);
  EXPECT_EQ(wynik.name, "Nagranie");
  // An unknown model name falls back to this model instead of failing.
  EXPECT_EQ(wynik.modelID, "wolmar41test");
  EXPECT_EQ(wynik.audioTrackID, 7);
  // Frames of this model are 16 samples (1 ms) apart: 15600 / 16 + 1 = 976, against 98 for the 10
  // ms model.
  EXPECT_EQ(wynik.prob.size(), (16000 - 400) / 16 + 1);
  EXPECT_TRUE(zostaje(wynik, 0.6));

  // Without a separate sound file the track is sought in the recording itself, which has no track
  // 7.
  u.plik_dzwieku.reset();
  EXPECT_THAT(tekst_bledu([&] { uruchom_analize(potok_, plik, u, cicho); }),
              "analiza: ten plik nie ma ścieżki dźwiękowej 7");
}

}  // namespace
}  // namespace muravel
