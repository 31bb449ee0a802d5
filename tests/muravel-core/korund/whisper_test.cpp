#include "korund/whisper.h"

#include <gtest/gtest.h>

#include "foldery.h"
#include "katalog_probny.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

FolderyWhispera foldery() {
  return {modele_probne / "whisper-fenka4a-onnx", modele_probne / "onnx"};
}

TEST(Whisper, NeedsAllItsFiles) {
  EXPECT_TRUE(whisper_dostepny(foldery()));
  const KatalogProbny pusty;
  EXPECT_FALSE(whisper_dostepny({foldery().rdzen, pusty.sciezka()}));
  EXPECT_FALSE(whisper_dostepny({pusty.sciezka(), foldery().reszta}));
}

TEST(Whisper, NamesWhatAModelDoesNotGive) {
  ModelWhispera model = wczytaj_whisper(foldery(), Urzadzenie::procesor);
  std::swap(model.krzyzowe, model.ctc);
  EXPECT_EQ(tekst_bledu([&] { przebieg_probny(model); }), "whisper: brak cross_k");
}

}  // namespace
}  // namespace muravel
