/*
 * Runs the speech model on small test graphs: whether its files are there, what a trial run
 * reports, greedy decoding under rules and the letter head. The decoder needs the states of the
 * encoder turned into keys and values first; these are computed once and used for each set of
 * rules. The inputs are zeros, so the results depend on the rules alone.
 */
#include "korund/whisper.h"

#include <gmock/gmock.h>

#include "foldery.h"
#include "katalog_probny.h"
#include "korund/pakiet.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;

FolderyWhispera foldery() {
  return {modele_probne / "whisper-fenka4a-onnx", modele_probne / "onnx"};
}

TEST(Whisper, NeedsAllItsFiles) {
  EXPECT_TRUE(whisper_dostepny(foldery()));
  const KatalogProbny pusty;
  EXPECT_FALSE(whisper_dostepny({foldery().rdzen, pusty.sciezka()}));
  // The files are spread over two folders, and an empty one in either place is enough to make the
  // model unavailable.
  EXPECT_FALSE(whisper_dostepny({pusty.sciezka(), foldery().reszta}));
}

TEST(Whisper, NamesWhatAModelDoesNotGive) {
  ModelWhispera model = wczytaj_whisper(foldery(), Urzadzenie::procesor);
  // Both graphs load, but each in the place of the other. The trial run must notice the missing
  // output by its name.
  std::swap(model.krzyzowe, model.ctc);
  EXPECT_EQ(tekst_bledu([&] { przebieg_probny(model); }), "whisper: brak cross_k");
}

// In silence the test decoder ends at once. Told to write something, it has no favourite among the
// other tokens.
TEST(Whisper, WritesTheLikeliestTokens) {
  const ModelWhispera model = wczytaj_whisper(foldery(), Urzadzenie::procesor);
  const PakietKorunda pakiet = wczytaj_pakiet_korunda(modele_probne / "korund8_pakiet");
  // Two windows at once. Both are the same, so the decoder must give the same tokens for each.
  const std::vector<float> stany(2 * stanow_okna);
  const KrzyzoweKV kv = krzyzowe_kv(model, stany);
  std::vector<float> tlumienie(tokenow_korunda);
  // The rules refer to the suppression table rather than copy it: the change to tlumienie[1] below
  // takes effect without setting them again. The vector must outlive them.
  RegulyZapisu reguly{.poczatek = pakiet.tokeny.poczatek("pl"),
                      .tlumienie = tlumienie,
                      .koniec = pakiet.tokenizer.koniec(),
                      .spacja = 0};
  const auto tokeny = [&](const auto& oczekiwane) {
    return ElementsAre(Field(&ZapisOkna::tokeny, oczekiwane),
                       Field(&ZapisOkna::tokeny, oczekiwane));
  };
  EXPECT_THAT(dekoduj_zachlannie(model, kv, reguly), tokeny(IsEmpty()));
  reguly.cos_napisz = true;
  // The end isn't allowed as the first token now, nor is token 0, the space. Among equals the
  // lowest number wins, which leaves 1.
  EXPECT_THAT(dekoduj_zachlannie(model, kv, reguly), tokeny(ElementsAre(1)));
  // Suppression is added to the scores, so -1 is enough to put token 1 behind its equals.
  tlumienie[1] = -1;
  EXPECT_THAT(dekoduj_zachlannie(model, kv, reguly), tokeny(ElementsAre(2)));
  // A limit of 0 tokens is stronger than the demand to write something.
  reguly.najwiecej = 0;
  EXPECT_THAT(dekoduj_zachlannie(model, kv, reguly), tokeny(IsEmpty()));
}

TEST(Whisper, HearsLettersInAWindowAtMost) {
  const ModelWhispera model = wczytaj_whisper(foldery(), Urzadzenie::procesor);
  const std::size_t klas = wczytaj_pakiet_korunda(modele_probne / "korund8_pakiet").alfabet.klas;
  const std::vector<float> stany(stanow_okna);
  // Frames asked for and frames given: a window has 1500, and asking for more gives no more.
  const std::pair<std::size_t, std::size_t> ramki[] = {{0, 1}, {7, 7}, {2000, 1500}};
  for (const auto& [ile, oczekiwane] : ramki)
    EXPECT_EQ(glowica_ctc(model, stany, ile).size(), oczekiwane * klas);
}

}  // namespace
}  // namespace muravel
