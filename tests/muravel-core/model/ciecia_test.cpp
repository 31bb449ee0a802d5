/*
 * Runs small ONNX models whose answers reveal what they were given, and checks how a long
 * recording is cut into windows with context and how the answers are joined, averaged and refused.
 * model() builds the sessions, ponumerowane() puts each frame's number into its first column, and
 * uruchom_model_ciec() takes both together with a window size. The joined answer can then be
 * compared with the numbers that went in.
 */
#include "model/ciecia.h"

#include <gmock/gmock.h>

#include <numeric>

#include "foldery.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::Each;
using testing::IsEmpty;

const OpisModelu &co_1_ms = opis_modelu("wolmar41test"), &co_10_ms = opis_modelu("kelpa37f");

// The result keeps a pointer to opis, so the description has to outlive it. An empty list gives a
// model without sessions, which the last test runs on an empty recording.
ModelCiec model(const OpisModelu& opis, const std::vector<std::string>& pliki) {
  ModelCiec model{&opis, {}};
  for (const std::string& plik : pliki)
    model.sesje.push_back(
        zbuduj_sesje(modele_probne / "onnx" / (plik + ".onnx"), Urzadzenie::procesor));
  return model;
}

// The first column holds the frame's number.
Macierz<float> ponumerowane(std::size_t ramek) {
  Macierz<float> cechy(ramek, 101);
  for (std::size_t i = 0; i < ramek; ++i) cechy.wiersz(i)[0] = float(i);
  return cechy;
}

// The rows of 150000 frames fit windows of 60000 with 51400 of context on each side, cut off at
// the ends. Frame 59999 sees 60000 + 51400 = 111400. Frame 60000 sees from 8600 to the end,
// 141400; its window begins at 51400 in there, and the answer reaches 4099 further on both sides,
// from 47301 to 115499. For the other model, 16000 and 5140 give 20000 - 10860 = 9140.
TEST(ModelCiec, ShowsEveryFrameInItsWindowWithContext) {
  const struct {
    const OpisModelu& opis;
    std::size_t ramek, ramka;                  // of the recording; the one that is looked at
    std::size_t widzianych, pierwsza, koniec;  // what the model saw and answered for
  } przypadki[] = {
      {co_1_ms, 150000, 0, 111400, 0, 64099},
      {co_1_ms, 150000, 59999, 111400, 0, 64099},
      {co_1_ms, 150000, 60000, 141400, 47301, 115499},
      {co_1_ms, 150000, 149999, 81400, 47301, 81400},
      {co_1_ms, 50, 49, 50, 0, 50},
      {co_10_ms, 20000, 15999, 20000, 0, 20000},
      {co_10_ms, 20000, 16000, 9140, 0, 9140},
  };
  for (const auto& [opis, ramek, ramka, widzianych, pierwsza, koniec] : przypadki) {
    const Macierz<float> cechy = ponumerowane(ramek);
    const WyjscieModeluCiec wyjscie =
        uruchom_model_ciec(model(opis, {"okna"}), cechy, domyslne_okno(opis.siatka));
    std::vector<float> numery(ramek);
    std::iota(numery.begin(), numery.end(), 0.0f);
    EXPECT_EQ(wyjscie.prob, numery);
    EXPECT_EQ(wyjscie.offset.at(ramka), widzianych) << ramka;
    EXPECT_EQ(wyjscie.probB.at(ramka), pierwsza) << ramka;
    EXPECT_EQ(wyjscie.offB.at(ramka), koniec) << ramka;
  }
}

TEST(ModelCiec, WindowsAreWholeTenthsOfASecond) {
  // 9 frames of 10 ms become 10, and so does one frame of context.
  const WyjscieModeluCiec wyjscie =
      uruchom_model_ciec(model(co_10_ms, {"okna"}), ponumerowane(100), {.okno = 9, .kontekst = 1});
  // The first window has context after it alone, 10 + 10 = 20. Frame 50 begins a window with 10 on
  // both sides, which makes 30.
  EXPECT_EQ(wyjscie.offset.at(0), 20);
  EXPECT_EQ(wyjscie.offset.at(50), 30);
}

TEST(ModelCiec, AnEnsembleAnswersWithItsMean) {
  const ModelCiec oba = model(co_10_ms, {"wolmar41test", "potrojne"});
  Macierz<float> cechy(40, 101);
  for (std::size_t i = 0; i < cechy.wierszy; ++i) cechy.wiersz(i)[0] = 0.5;
  const WyjscieModeluCiec wyjscie = uruchom_model_ciec(oba, cechy, domyslne_okno(co_10_ms.siatka));
  EXPECT_THAT(wyjscie.prob, Each(testing::FloatEq((0.1f + 1.5f) / 2)));
  EXPECT_THAT(wyjscie.offset, IsEmpty());
}

TEST(ModelCiec, FailsOnAnswersThatCannotBeUsed) {
  const auto blad = [](const char* plik, std::size_t kolumn) {
    return tekst_bledu([&] {
      uruchom_model_ciec(model(co_10_ms, {plik}), Macierz<float>(20, kolumn),
                         domyslne_okno(co_10_ms.siatka));
    });
  };
  EXPECT_EQ(blad("okna", 100), "100 kolumn, model chce 101");
  EXPECT_EQ(blad("bez_prob", 101), "brak wyjścia prob");
  EXPECT_EQ(blad("za_krotki", 101), "prob ma 1 ramek, oczekiwano 20");
  EXPECT_EQ(blad("nieliczby", 101), "prob ma wartości, które nie są liczbami");
  EXPECT_THAT(
      uruchom_model_ciec(model(co_10_ms, {}), Macierz<float>(), domyslne_okno(co_10_ms.siatka))
          .prob,
      IsEmpty());
}

}  // namespace
}  // namespace muravel
