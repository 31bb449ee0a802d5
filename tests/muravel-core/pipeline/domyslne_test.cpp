// The small models that the program brings.
#include <gmock/gmock.h>

#include "audio/wav.h"
#include "foldery.h"
#include "pipeline/analiza.h"
#include "rozmowa.h"
#include "slowo.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

AnalysisResult potnij(const fs::path& modele, std::vector<float> probki, std::uint32_t hz,
                      std::string tryb = "scripted") {
  const KatalogProbny katalog;
  const fs::path plik = katalog / "a.wav";
  zapisz_wav(Dzwiek{{std::move(probki)}, hz}, FormatProbek::calkowite16, plik);
  PotokAnalizy potok(modele, folder_parakeeta({modele, modele / "parakeet-onnx"}));
  return uruchom_analize(potok, plik, {.tryb = std::move(tryb), .model = "wolmar41test"},
                         [](std::string_view, double) {});
}

// Digest once dropped short answers and the ends of sentences: they sound weaker than the rest. And
// whole sentences were lost of whoever was far from the only microphone. When quiet voices were
// raised, the hum of the mains passed for one.
class DomyslneModeleWRozmowie : public testing::TestWithParam<std::pair<const char*, Pokoj>> {};
INSTANTIATE_TEST_SUITE_P(Rozmowy, DomyslneModeleWRozmowie,
                         testing::Values(std::pair("scripted", Pokoj{}),
                                         std::pair("freeroam", Pokoj{}),
                                         std::pair("scripted", Pokoj{0.025f, 0.002f}),
                                         std::pair("scripted", Pokoj{.przydzwiek = 0.0126f})));

TEST_P(DomyslneModeleWRozmowie, TakeOutPausesAndNothingThatWasSaid) {
  const auto& [tryb, pokoj] = GetParam();
  const NagranaRozmowa nagranie = nagraj_rozmowe(1, pokoj);
  const AnalysisResult wynik =
      potnij(folder_programu / "modele", nagranie.probki, hz_rozmowy, tryb);
  double zostaje = 0, mowi = 0;
  for (const Seg& s : wynik.segments) zostaje += double(s.r1 - s.r0) / hz_rozmowy;
  for (const auto& [od, ku] : nagranie.mowa) {
    mowi += ku - od;
    EXPECT_TRUE(std::ranges::any_of(wynik.segments,
                                    [&](const Seg& s) {
                                      return double(s.r0) / hz_rozmowy <= od &&
                                             ku <= double(s.r1) / hz_rozmowy;
                                    }))
        << od << " to " << ku;
  }
  EXPECT_THAT(wynik.segments, SizeIs(5));  // all pauses but the short one are cut
  EXPECT_LT(zostaje, mowi + 5 * 0.6);
}

TEST(DomyslneModele, LeaveARecordingWithoutSpeechWhole) {
  const AnalysisResult wynik =
      potnij(folder_programu / "modele", zagraj({{1, Ton::tak}}, 5), 16000);
  EXPECT_THAT(wynik.words, IsEmpty());
  ASSERT_THAT(wynik.segments, SizeIs(1));
  EXPECT_GT(wynik.segments[0].r1 - wynik.segments[0].r0, 4.9 * 16000);
}

// The user adds a recogniser that knows words. The small cut model goes on with it, and now drops a
// first attempt at a sentence.
TEST(DomyslneModele, GiveWayToWhatTheUserAdds) {
  const KatalogProbny katalog;
  fs::create_directory_symlink(folder_programu / "modele/domyslne", katalog / "domyslne");
  const std::vector<float> probki =
      zagraj({{2, Ton::dobrze}, {2.4, Ton::dom}, {5, Ton::dobrze}, {5.4, Ton::dom}}, 8);
  EXPECT_THAT(potnij(katalog.sciezka(), probki, 16000).words, IsEmpty());

  fs::copy(modele_probne / "parakeet-onnx", katalog / "parakeet-onnx");
  const AnalysisResult wynik = potnij(katalog.sciezka(), probki, 16000);
  EXPECT_THAT(wynik.words, ElementsAre(slowo("dobrze", 2), slowo("dom", 2.4), slowo("dobrze", 5),
                                       slowo("dom", 5.4)));
  ASSERT_THAT(wynik.segments, SizeIs(1));
  EXPECT_GT(wynik.segments[0].r0, 4 * 16000);

  fs::remove(katalog / "parakeet-onnx/nemo128.onnx");
  EXPECT_THAT(potnij(katalog.sciezka(), probki, 16000).words, IsEmpty());
}

}  // namespace
}  // namespace muravel
