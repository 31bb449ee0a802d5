/*
 * Runs the whole transcription on synthetic recordings, where each tone stands for a known word,
 * and then checks the frame features made from a transcription. In the first part zagraj makes the
 * samples, and transkrybuj returns words, class probabilities per 20 ms and one embedding of 1280
 * numbers per word. In the second part the fixture MozgKorundu writes such a transcription by hand
 * and passes it to mozg_korundu with a tiny brain whose answers can be worked out on paper.
 */
#include "korund/asr.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstdlib>

#include "foldery.h"
#include "katalog_probny.h"
#include "korund/nagranie.h"
#include "media/robocze.h"
#include "platforma/pliki.h"
#include "slowo.h"
#include "zmienna_probna.h"

namespace muravel {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::FloatNear;
using testing::IsEmpty;
using testing::SizeIs;

// Loads a fresh model on each call. Tests that change settings or the alphabet take their own copy
// here, so the shared one from korund() stays as it was loaded.
ModelKorunda wczytaj() {
  return wczytaj_korunda(modele_probne / "korund8_pakiet",
                         {modele_probne / "whisper-fenka4a-onnx", modele_probne / "onnx"},
                         Urzadzenie::procesor);
}

// Loaded once, on first use, and shared by the tests that don't change it.
const ModelKorunda& korund() {
  static const ModelKorunda model = wczytaj();
  return model;
}

// The empty language leaves the choice to the model; the progress reports are ignored.
TranskrypcjaKorunda transkrybuj(const std::vector<float>& probki) {
  return transkrybuj_korundem(korund(), probki, {}, [](double) {});
}

TEST(Korund, HearsWordsWhereTheyAreSaid) {
  const TranskrypcjaKorunda wynik = transkrybuj(
      zagraj({{0.5, Ton::tak}, {1.07, Ton::tak}, {1.6, Ton::moze}, {2.9, Ton::jeszcze}}, 4));
  EXPECT_THAT(wynik.slowa, ElementsAre(slowo_toru("tak", 0.5), slowo_toru("tak", 1.07),
                                       slowo_toru("może", 1.6), slowo_toru("jeszcze", 2.9)));
  EXPECT_EQ(wynik.jezyk, "pl");
}

TEST(Korund, LosesAndDoublesNothingAcrossWindows) {
  const std::vector<std::pair<const char*, Ton>> slowa = {
      {"tak", Ton::tak},     {"nie", Ton::nie}, {"dobrze", Ton::dobrze},  {"może", Ton::moze},
      {"potem", Ton::potem}, {"dom", Ton::dom}, {"jeszcze", Ton::jeszcze}};
  std::vector<Nuta> nuty;
  std::vector<testing::Matcher<const SlowoToru&>> oczekiwane;
  for (std::size_t i = 0; i < 60; ++i) {
    // The step of 1.31 s moves each word to another place relative to the window borders. The last
    // one begins at 77.59 s, inside the 80 s of the recording.
    const double kiedy = 0.3 + double(i) * 1.31;
    const auto& [tekst, ton] = slowa[i % slowa.size()];
    nuty.push_back({kiedy, ton});
    oczekiwane.push_back(slowo_toru(tekst, kiedy));
  }
  EXPECT_THAT(transkrybuj(zagraj(nuty, 80)).slowa, ElementsAreArray(oczekiwane));
}

TEST(Korund, ListensAgainWhereNothingWasWritten) {
  EXPECT_THAT(transkrybuj(zagraj({{1, Ton::tak}, {2, Ton::uff}, {4, Ton::nie}}, 5)).slowa,
              ElementsAre(slowo_toru("tak", 1), slowo_toru("uff", 2), slowo_toru("nie", 4)));
}

// One sound makes the decoder repeat itself for ever. Only that one word is lost.
TEST(Korund, GetsOutOfALoop) {
  EXPECT_THAT(transkrybuj(zagraj({{1, Ton::nie}, {6, Ton::licznik}, {9, Ton::dom}}, 15)).slowa,
              ElementsAre(slowo_toru("nie", 1), slowo_toru("dom", 9)));
}

TEST(Korund, TellsTheLanguage) {
  const auto probki = zagraj({{1, Ton::okay}}, 2);
  EXPECT_EQ(transkrybuj(probki).jezyk, "en");
  // A language that is given wins over the one that would be heard in the same samples.
  EXPECT_EQ(transkrybuj_korundem(korund(), probki, "pl", [](double) {}).jezyk, "pl");
}

TEST(Korund, KnowsWhatTheEditingModelsWant) {
  const TranskrypcjaKorunda wynik =
      transkrybuj(zagraj({{0.5, Ton::tak}, {1, Ton::nie}, {2, Ton::wdech}}, 3));
  ASSERT_THAT(wynik.slowa,
              ElementsAre(slowo_toru("tak", 0.5), slowo_toru("nie", 1), slowo_toru("(inhale)", 2)));

  // Letters, breaths, other events, silence.
  ASSERT_THAT(wynik.klasy, SizeIs(150 * 4));
  // Takes the four classes of the 20 ms frame at a given time. For 2.5 s that is frame 125, values
  // 500 to 503.
  const auto klasy = [&](double sekunda) {
    const auto ramka = std::size_t(sekunda / 0.02);
    return std::vector(&wynik.klasy[ramka * 4], &wynik.klasy[ramka * 4 + 4]);
  };
  const auto blisko = [](float x) { return FloatNear(x, 0.03f); };
  EXPECT_THAT(klasy(0.6), ElementsAre(blisko(1), blisko(0), blisko(0), blisko(0)));
  EXPECT_THAT(klasy(2.1), ElementsAre(blisko(0), blisko(1), blisko(0), blisko(0)));
  EXPECT_THAT(klasy(2.5), ElementsAre(blisko(0), blisko(0), blisko(0), blisko(1)));

  // The test decoder's embedding of a word tells its token; "tak" is 256, "nie" 257.
  const auto osadzenie = [&](std::size_t nr) {
    return std::span(wynik.osadzenia).subspan(nr * 1280, 1280);
  };
  // An embedding holds the token divided by 256, so "tak" gives 256 / 256 = 1.
  EXPECT_THAT(osadzenie(0), Each(1));
  EXPECT_THAT(osadzenie(1), Each(257.0f / 256));
  EXPECT_THAT(wynik.logp_slow, ElementsAre(blisko(0), blisko(0), FloatNear(-20, 1)));
}

TEST(Korund, AddsUpWhatWasHeardAsTheDictionarySays) {
  ModelKorunda model = wczytaj();
  // The lambda holds the model by reference, so the alphabet replaced below, after its definition,
  // is used by both calls.
  const auto klasy_wdechu = [&](SlownikKorunda slownik) {
    model.pakiet.ustawienia.slownik = slownik;
    const auto klasy =
        transkrybuj_korundem(model, zagraj({{0.5, Ton::wdech}}, 1), "pl", [](double) {}).klasy;
    // One second has 50 frames, so the number of columns follows from the size: three for v3, four
    // for v4. Frame 30 lies at 0.6 s, inside the breath that begins at 0.5 s.
    const std::size_t kolumn = klasy.size() / 50, ramka = 30;
    return std::vector(&klasy[ramka * kolumn], &klasy[(ramka + 1) * kolumn]);
  };
  const auto blisko = [](float x) { return FloatNear(x, 0.01f); };
  // Two tags that are heard as one letter count twice.
  model.pakiet.alfabet.zdarzenia = {{"(inhale)", U'&'}, {"(exhale)", U'&'}, {"(tap)", U'&'}};
  // All three tags share one letter heard with a probability near 1. The v3 dictionary adds them
  // in a single column, 3; v4 keeps the two breaths apart from the tap, 2 and 1.
  EXPECT_THAT(klasy_wdechu(SlownikKorunda::v3), ElementsAre(blisko(0), blisko(3), blisko(0)));
  EXPECT_THAT(klasy_wdechu(SlownikKorunda::v4),
              ElementsAre(blisko(0), blisko(2), blisko(1), blisko(0)));
}

// A breath takes nine tokens. The decoder can't read all the words of this window at once.
TEST(Korund, ReadsManyWordsInTurns) {
  constexpr Ton tony[] = {Ton::wdech, Ton::tak, Ton::wdech, Ton::nie,
                          Ton::wdech, Ton::dom, Ton::wdech};
  std::vector<Nuta> nuty;
  // Of the 90 words 51 are breaths, which alone take 51 * 9 = 459 tokens. The last word begins at
  // 27 s, so all of them fit into the recording.
  for (std::size_t i = 0; i < 90; ++i) nuty.push_back({0.3 + double(i) * 0.3, tony[i % 7]});
  const TranskrypcjaKorunda wynik = transkrybuj(zagraj(nuty, 27.6));
  ASSERT_THAT(wynik.slowa, SizeIs(nuty.size()));
  // A breath has several tokens, so its expected value is taken from the first word, which is a
  // breath. Each later breath must equal it exactly, in whichever turn it was read.
  const float oddech = wynik.osadzenia[0];
  for (std::size_t i = 0; i < nuty.size(); ++i) {
    const Ton ton = nuty[i].ton;
    const float oczekiwane = ton == Ton::tak   ? 256.0f / 256
                             : ton == Ton::nie ? 257.0f / 256
                             : ton == Ton::dom ? 261.0f / 256
                                               : oddech;
    EXPECT_EQ(wynik.osadzenia[i * 1280], oczekiwane) << i;
  }
}

// A word without letters that can be heard begins where its window does. By rounding the window
// before may end a little later: both read the word, and its embedding was twice as large.
TEST(Korund, ReadsAWordOnTheBorderOfTwoWindowsOnce) {
  ModelKorunda model = wczytaj();
  // Shorter windows bring several borders into a recording of less than five seconds.
  model.pakiet.ustawienia.okno = 2;
  for (const char32_t litera : U"tak") model.pakiet.alfabet.etykiety.erase(litera);
  const auto probki = zagraj({{0.3, Ton::nie}, {1.48, Ton::nie}, {4.315, Ton::tak}}, 4.715);
  const std::vector<Odcinek> okna = NagranieKorunda(model, probki).okna();
  // The test rests on this overlap of the third and fourth windows. If other rounding removed it,
  // the checks below would pass without proving anything, so the test stops here.
  ASSERT_GT(okna.at(2).koniec, okna.at(3).start);

  const TranskrypcjaKorunda wynik = transkrybuj_korundem(model, probki, "pl", [](double) {});
  ASSERT_THAT(wynik.slowa, SizeIs(3));
  EXPECT_EQ(wynik.slowa[2].start, okna[3].start);
  // One reading of "tak" gives 1; adding up two would give 2.
  EXPECT_THAT(std::span(wynik.osadzenia).last(1280), Each(1));
}

TEST(Korund, ReportsItsTimesWhenAsked) {
  // Just the exact text "1" turns the report on; "01" and "true" leave it silent.
  for (const char* wartosc : {"true", "01", "1"}) {
    const ZmiennaProbna czas("MURAVEL_CZAS", wartosc);
    testing::internal::CaptureStderr();
    // Even an empty recording gives a report. If this test runs first, the shared model is loaded
    // here too, so loading must write nothing to stderr.
    transkrybuj({});
    const std::string wypisane = testing::internal::GetCapturedStderr();
    if (std::string_view(wartosc) != "1")
      EXPECT_EQ(wypisane, "");
    else
      EXPECT_THAT(
          wypisane,
          testing::MatchesRegex(
              "\\[czas\\] enkoder [0-9.]+ s / [0-9]+ wywołań · ctc .+ · krzyżowa .+ · "
              "dekodowanie .+ ·   w tym kroki dekodera .+ · mózg [0-9.]+ s / .+ wywołań\n"));
  }
}

TEST(Korund, HearsNothingInSilence) {
  // The lengths include no samples at all and one sample less than 10 ms. A frame that has begun
  // counts as whole: 159 samples give one frame of four classes, and 31 s give 1550 frames.
  for (const double trwanie : {0.0, 159.0 / 16000, 0.5, 31.0}) {
    const TranskrypcjaKorunda wynik = transkrybuj(zagraj({}, trwanie));
    EXPECT_THAT(wynik.slowa, IsEmpty());
    EXPECT_THAT(wynik.klasy, SizeIs(4 * std::size_t(std::ceil(trwanie / 0.02))));
  }
}

TEST(Korund, KeepsItsStatesInAWorkFileWhileItWorks) {
  const KatalogProbny miejsce;
  // The folder for work files is moved into this test's own directory, so files of other work
  // can't disturb the count of entries.
  ustaw_miejsce_robocze(miejsce.sciezka());
  const std::filesystem::path folder = katalog_roboczy();
  // Progress must rise strictly from above 0 and end at exactly 1. If the callback were never
  // called, this 0 would remain and fail the check after the transcription.
  double ostatni = 0;
  transkrybuj_korundem(korund(), zagraj({{1, Ton::tak}, {40, Ton::tak}}, 41), {}, [&](double x) {
    EXPECT_GT(x, ostatni);
    ostatni = x;
    EXPECT_THAT(wpisy_katalogu(folder), SizeIs(1));
  });
  EXPECT_EQ(ostatni, 1);
  EXPECT_THAT(wpisy_katalogu(folder), IsEmpty());
  // Back to the default place, so that later tests don't write into this test's directory.
  ustaw_miejsce_robocze({});
}

// Judges a word by the first value of its embedding.
MozgKorunda mozg() {
  // All weights are zero except the first of each table. The first projected value is then the
  // first value x of the embedding, and the verdict is the logistic function of x - 1.
  MozgKorunda mozg{.pca_mu = std::vector<float>(1280),
                   .pca_W = std::vector<float>(1280 * 64),
                   .werdykt_w = std::vector<float>(64),
                   .werdykt_b = -1};
  mozg.pca_W[0] = mozg.werdykt_w[0] = 1;
  return mozg;
}

class MozgKorundu : public testing::Test {
 protected:
  // Adds a word together with its embedding, so that the two lists stay in step. The resize fills
  // the new 1280 values with zeros and the first of them is then set; a value of 0 therefore
  // leaves an embedding of zeros.
  void powiedz(const SlowoToru& slowo, float osadzenie) {
    transkrypcja_.slowa.push_back(slowo);
    transkrypcja_.osadzenia.resize(transkrypcja_.slowa.size() * 1280);
    transkrypcja_.osadzenia[transkrypcja_.osadzenia.size() - 1280] = osadzenie;
  }

  // Which frames have something in a column, from the first to the last.
  static std::vector<std::size_t> od_do(const Macierz<float>& cechy, std::size_t kolumna) {
    std::vector<std::size_t> wynik;
    for (std::size_t i = 0; i < cechy.wierszy; ++i) {
      if (cechy.wiersz(i)[kolumna] == 0) continue;
      // The first hit makes both ends equal to i; later this resize changes nothing and just the
      // second end moves. No hit leaves the result empty, and gaps between the ends are not seen.
      wynik.resize(2, i);
      wynik[1] = i;
    }
    return wynik;
  }

  TranskrypcjaKorunda transkrypcja_;
};

TEST_F(MozgKorundu, MarksTheFramesOfEveryKindOfWord) {
  using enum SlownikKorunda;
  // Column 0 marks spoken words, 1 those cut off with a hyphen, 2 hesitations and 3 breaths. Other
  // sounds, such as laughter or a tap, mark none of the first five columns.
  const struct {
    SlownikKorunda slownik;
    const char* tekst;
    std::vector<std::size_t> kolumny;
  } przypadki[] = {
      {v3, "tak,", {0}},    {v3, "przy-", {0, 1}}, {v3, "yyy", {0, 2}},   {v3, "(wdech)", {3}},
      {v3, "(śmiech)", {}}, {v4, "(inhale)", {3}}, {v4, "(wydech)", {3}}, {v4, "(tap)", {}},
  };
  for (const auto& [slownik, tekst, kolumny] : przypadki) {
    // A new transcription drops the word of the previous case, which would otherwise mark its
    // columns again.
    transkrypcja_ = {.ustawienia = {.slownik = slownik}};
    powiedz({.tekst = tekst, .start = 0.1, .koniec = 0.2}, 1);
    const Macierz<float> cechy = mozg_korundu(transkrypcja_, mozg(), 50);
    // Five marks, three classes, 64 projected values and one verdict make 73; v4 has a fourth
    // class.
    EXPECT_EQ(cechy.kolumn, slownik == v3 ? 73u : 74u);
    for (std::size_t k = 0; k < 5; ++k)
      EXPECT_EQ(od_do(cechy, k).empty(), std::ranges::count(kolumny, k) == 0) << tekst << k;
  }
}

TEST_F(MozgKorundu, CountsFramesAsTheModelsWereTaught) {
  // In floating point 0.29 * 100 is just below 29, so this word's marks begin at frame 28.
  powiedz({.tekst = "tak", .start = 0.29, .koniec = 0.4, .podejrzane = true}, 3);
  powiedz({.tekst = "nie", .start = 1, .koniec = 1}, 2);
  powiedz({.tekst = "nic", .start = 2, .koniec = 1.5}, 2);        // ends before it begins
  powiedz({.tekst = "bez", .start = 3, .koniec = 3.1}, 0);        // without an embedding
  powiedz({.tekst = "za", .start = 9.9, .koniec = 99}, 1);        // beyond the end
  powiedz({.tekst = "przed", .start = -0.04, .koniec = 0.2}, 1);  // frames count from the end
  Macierz<float> cechy = mozg_korundu(transkrypcja_, mozg(), 1000);
  constexpr std::size_t rzut = 8, werdykt = 72;

  EXPECT_THAT(od_do(cechy, 4), ElementsAre(28, 40));
  EXPECT_EQ(cechy.wiersz(28)[rzut], 0);  // the brain's columns begin a frame later
  EXPECT_EQ(cechy.wiersz(29)[rzut], 3);
  // The embedding 3 gives a score of 3 - 1 = 2, and so a verdict of about 0.88.
  EXPECT_FLOAT_EQ(cechy.wiersz(29)[werdykt], 1 / (1 + std::exp(-2.0f)));
  EXPECT_EQ(cechy.wiersz(99)[0], 0);
  // A word that ends when it begins still marks one frame.
  EXPECT_EQ(cechy.wiersz(100)[0], 1);
  EXPECT_EQ(cechy.wiersz(101)[0], 0);
  EXPECT_EQ(cechy.wiersz(160)[0], 0);
  EXPECT_EQ(cechy.wiersz(305)[0], 1);
  // The word is marked, but without an embedding the verdict stays 0 and not the 0.27 that a score
  // of -1 would give.
  EXPECT_EQ(cechy.wiersz(305)[werdykt], 0);
  // An end far beyond the recording is cut to its last frame.
  EXPECT_EQ(cechy.wiersz(999)[0], 1);
  EXPECT_EQ(cechy.wiersz(0)[0], 0);
  EXPECT_THAT(mozg_korundu(transkrypcja_, mozg(), 0).dane, IsEmpty());
}

TEST_F(MozgKorundu, EveryFrameKnowsWhatWasHeardThen) {
  // The value 10 * i + k tells both the class frame and the column it came from.
  for (int i = 0; i < 31; ++i)
    for (int k = 0; k < 3; ++k) transkrypcja_.klasy.push_back(float(10 * i + k));
  const Macierz<float> cechy = mozg_korundu(transkrypcja_, mozg(), 100);
  const auto klasy = [&](std::size_t ramka) {
    const auto wiersz = cechy.wiersz(ramka).subspan(5, 3);
    return std::vector(wiersz.begin(), wiersz.end());
  };
  // A feature frame lasts half as long as a class frame, but 58 gets 28 and not 29: in floating
  // point 0.58 / 0.02 is just below 29. The models expect this rounding.
  EXPECT_THAT(klasy(58), ElementsAre(280, 281, 282));
  EXPECT_THAT(klasy(59), ElementsAre(290, 291, 292));
  EXPECT_THAT(klasy(99), ElementsAre(300, 301, 302));  // the last one stays
}

}  // namespace
}  // namespace muravel
