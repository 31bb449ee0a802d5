/*
 * Checks what the freeroam head feeds its model for each utterance, which utterances it judges,
 * and how its ranking joins the acoustic one. The first test puts an echo in place of the scoring
 * model, so that the ranking returns the input row itself. The others use the test model as
 * loaded, or no model at all.
 */
#include "freeroam/glowica.h"

#include <gmock/gmock.h>

#include <cmath>

#include "foldery.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::Eq;
using testing::Optional;

const SiatkaRamek co_10_ms(160);

Utterance wypowiedz(double start, double end) { return {.start = start, .end = end}; }

TEST(GlowicaFreeroam, IsToldHowAnUtteranceSoundsAndWhereItLies) {
  GlowicaFreeroam glowica = wczytaj_glowice_freeroam(modele_probne, Urzadzenie::procesor);
  glowica.ocena = zbuduj_sesje(modele_probne / "onnx/echo.onnx", Urzadzenie::procesor);
  // Both matrices span 10 s: 1000 frames of 10 ms and 125 states of 80 ms.
  Macierz<float> cechy(1000, 12), stany(125, 1024);
  // Frames 80 to 159 are the first utterance, 0.8 to 1.6 s. They are higher by one, so the mean of
  // column k is k + 1 just there.
  for (std::size_t i = 0; i < cechy.wierszy; ++i)
    for (std::size_t k = 0; k < 12; ++k) cechy.wiersz(i)[k] = float(k) + (i >= 80 && i < 160);
  // Alternate states differ by 2, which gives a mean of k + 1 and a deviation of 1 in each column.
  for (std::size_t i = 0; i < stany.wierszy; ++i)
    for (std::size_t k = 0; k < 1024; ++k) stany.wiersz(i)[k] = float(k) + (i % 2 ? 2 : 0);

  // The echo of as many utterances as a row has columns begins with the whole row of the first.
  std::vector<Utterance> wypowiedzi(146, wypowiedz(0.8, 1.6));
  wypowiedzi[1] = wypowiedz(2.6, 3);
  const WynikGlowicy wynik = uruchom_glowice_freeroam(glowica, co_10_ms, cechy, stany, wypowiedzi);

  std::vector<double> wiersz;
  for (int k = 0; k < 12; ++k) wiersz.push_back(k + 1);
  for (int k = 0; k < 64; ++k) wiersz.push_back(k + 1);
  wiersz.insert(wiersz.end(), 64, 1);
  // The length of 0.8 s enters as log(1 + 0.8) / 3.
  wiersz.insert(wiersz.end(), {std::log(1.8) / 3, 1, std::log(2) / 2.3, 0.08, 1, 2});
  ASSERT_EQ(wiersz.size(), 146u);
  for (std::size_t k = 0; k < wiersz.size(); ++k)
    EXPECT_THAT(wynik.ranking[k], Optional(testing::DoubleNear(wiersz[k], 1e-5))) << k;
}

TEST(GlowicaFreeroam, JudgesWhatIsLongEnough) {
  const GlowicaFreeroam glowica = wczytaj_glowice_freeroam(modele_probne, Urzadzenie::procesor);
  const Macierz<float> cechy(1000, 12), stany(50, 1024);  // the states end at 4 s
  // 50 ms are enough and 40 ms are not. The third begins 0.1 s before the features end and is
  // judged on that rest; the fourth lies wholly beyond them.
  const std::vector<Utterance> wypowiedzi = {wypowiedz(0, 0.05), wypowiedz(1, 1.04),
                                             wypowiedz(9.9, 30), wypowiedz(40, 41)};
  const WynikGlowicy wynik = uruchom_glowice_freeroam(glowica, co_10_ms, cechy, stany, wypowiedzi);
  EXPECT_THAT(wynik.ranking,
              ElementsAre(Optional(3), Eq(std::nullopt), Optional(3), Eq(std::nullopt)));
  // This is the logistic function of the ranking: 1 / (1 + exp(-3)) = 0.9526.
  EXPECT_THAT(wynik.p_zostaje[0], Optional(testing::DoubleNear(0.9526, 1e-4)));

  // Without states nothing is judged, yet each utterance keeps its place in the result.
  const auto bez_modelu =
      uruchom_glowice_freeroam(glowica, co_10_ms, cechy, Macierz<float>(0, 1024), wypowiedzi);
  EXPECT_THAT(bez_modelu.ranking, testing::SizeIs(4));
  EXPECT_THAT(bez_modelu.ranking, testing::Each(Eq(std::nullopt)));
}

TEST(GlowicaFreeroam, BlendsItsRankingWithTheAcousticOne) {
  const std::vector<double> akustyczny = {0, 1, 0, 1};  // 1 lies one deviation above the mean
  const auto blisko = [](double x) { return testing::DoubleNear(x, 1e-4); };
  // Two judged utterances are too few to count: the acoustic deviations come back unchanged.
  EXPECT_THAT(polacz_ranking(akustyczny, std::vector<std::optional<double>>{5, 9, {}, {}}),
              ElementsAre(blisko(-1), blisko(1), blisko(-1), blisko(1)));
  // With three, the deviations are added. 5, 5 and 8 have the mean 6 and the deviation sqrt(2),
  // which gives -sqrt(0.5) twice and sqrt(2). The unjudged one keeps its acoustic value.
  EXPECT_THAT(polacz_ranking(akustyczny, std::vector<std::optional<double>>{5, 5, {}, 8}),
              ElementsAre(blisko(-1 - std::sqrt(0.5)), blisko(1 - std::sqrt(0.5)), blisko(-1),
                          blisko(1 + std::sqrt(2))));
  EXPECT_THAT(polacz_ranking({}, {}), testing::IsEmpty());
}

}  // namespace
}  // namespace muravel
