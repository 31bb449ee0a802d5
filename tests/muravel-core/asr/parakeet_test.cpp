/*
 * Follows the Parakeet recogniser from samples to words, using test models that hear the tones
 * made by zagraj as known words. Tests that leave the model alone share the one from parakeet(),
 * and those that need another decoder or vocabulary load their own. Besides whole transcriptions,
 * the parts are tried alone: the decoder, the joining of pieces into words, the encoder's windows
 * and the reading of vocab.txt.
 */
#include "asr/parakeet.h"

#include <gtest/gtest.h>

#include <fstream>

#include "asr/pomiar.h"
#include "foldery.h"
#include "katalog_probny.h"
#include "slowo.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Loaded at the first call and kept for the rest of the run; const, because tests share it.
const ModelParakeeta& parakeet() {
  static const ModelParakeeta model =
      wczytaj_parakeet(modele_probne / "parakeet-onnx", Urzadzenie::procesor);
  return model;
}

TEST(Parakeet, HearsWordsWhereTheyAreSaid) {
  // "tak" is said twice in a row, "jeszcze" has two pieces, the numbers need the decoder's memory.
  const auto probki = zagraj({{0.5, Ton::tak},
                              {1.07, Ton::tak},
                              {1.6, Ton::licznik},
                              {2.0, Ton::jeszcze},
                              {2.9, Ton::licznik},
                              {3.3, Ton::licznik}},
                             4);
  // The same tone gives "raz", "dwa" and "trzy" in turn, so a decoder that lost its state between
  // words would say "raz" again.
  EXPECT_THAT(transkrybuj_parakeet(parakeet(), probki),
              ElementsAre(slowo("tak", 0.5), slowo("tak", 1.07), slowo("raz", 1.6),
                          slowo("jeszcze", 2.0), slowo("dwa", 2.9), slowo("trzy", 3.3)));
  EXPECT_THAT(transkrybuj_parakeet(parakeet(), {}), IsEmpty());
}

// The recogniser hears four minutes at a time. One note begins exactly on each border.
TEST(Parakeet, LosesAndDoublesNothingAcrossChunks) {
  std::vector<Nuta> nuty;
  std::vector<testing::Matcher<const Word&>> slowa;
  // At 0.48 seconds a note, four minutes are 500 notes, so notes 500 and 1000 begin on the borders
  // at 240 and 480 seconds. The last one starts at 599.04, still within the 600. The two words
  // alternate, so one lost or doubled breaks the pattern.
  for (int i = 0; i < 1249; ++i) {
    const double kiedy = i * 0.48;
    nuty.push_back({kiedy, i % 2 ? Ton::nie : Ton::dobrze});
    slowa.push_back(slowo(i % 2 ? "nie" : "dobrze", kiedy));
  }
  EXPECT_THAT(transkrybuj_parakeet(parakeet(), zagraj(nuty, 600)),
              testing::ElementsAreArray(slowa));
}

TEST(Parakeet, ADecoderThatNeverMovesOnIsPushed) {
  // A model of its own, since its decoder is replaced.
  ModelParakeeta model = wczytaj_parakeet(modele_probne / "parakeet-onnx", Urzadzenie::procesor);
  model.dekoder = zbuduj_sesje(modele_probne / "onnx/gadula.onnx", Urzadzenie::procesor);
  const std::vector<float> trzy_ramki(3 * 1280);
  // Three frames of 1280 samples give ten tokens each: after the tenth the decoder is moved on to
  // the next frame. Without such a limit this call wouldn't return.
  EXPECT_EQ(dekoduj_transducer(model, trzy_ramki).size(), 30u);
}

TEST(Parakeet, PiecesBecomeWords) {
  const std::vector<TokenParakeeta> tokeny = {
      {"w", 0, 0.0804, 0.5},  // the first word needs no space
      {" ro", 1, 1.08, 0.9},
      {"ku", 1.08, 1.24, 0.80006},
      {" ", 2, 2.5, 0.1},  // only tells that a word begins: "roku19", it was once
      {"1", 2.00049, 2.08, 0.7},
      {"9", 2.08, 2.16, 0.9},
  };
  // After the times come the mean and the lowest confidence of the pieces. For "roku" these are
  // 0.85003 and 0.80006, rounded to 0.85 and 0.8001. The lone space leaves no trace in "19":
  // neither its end of 2.5 nor its 0.1 counts, so the mean of 0.7 and 0.9 is 0.8.
  EXPECT_THAT(slowa_parakeeta(tokeny),
              ElementsAre(Word{"w", 0, 0.08, 0.5, 0.5}, Word{"roku", 1, 1.24, 0.85, 0.8001},
                          Word{"19", 2, 2.16, 0.8, 0.7}));
}

// The encoder of the test models has no context, so that windows must give what one span gives.
TEST(Parakeet, WindowsOfEncoderStatesFitTogether) {
  const auto probki = zagraj({{0.4, Ton::tak}, {10.9, Ton::nie}, {21.8, Ton::dom}}, 25);
  const Macierz<float> stany = stany_enkodera_parakeet(parakeet(), probki);
  // 312.5 in figures, but only whole frames count, so 312 rows.
  EXPECT_EQ(stany.wierszy, 25 * 16000 / 1280);
  EXPECT_THAT(stany.dane, testing::Pointwise(testing::FloatNear(1e-5f),
                                             koduj_parakeet(parakeet(), probki).dane));
  // One sample short of a frame, so there is no row at all.
  EXPECT_EQ(stany_enkodera_parakeet(parakeet(), std::span(probki).first(1279)).wierszy, 0u);
}

TEST(Parakeet, CanBeTimed) { EXPECT_GT(zmierz(parakeet()), 0); }

class SlownikParakeeta : public testing::Test {
 protected:
  ModelParakeeta wczytaj(std::string_view vocab) {
    // Takes everything but the text files, so that the vocabulary is the test's own. Files already
    // there are skipped, because a test may load several times into the same folder.
    for (const auto& plik : std::filesystem::directory_iterator(modele_probne / "parakeet-onnx"))
      if (plik.path().extension() != ".txt")
        std::filesystem::copy(plik, katalog_.sciezka(),
                              std::filesystem::copy_options::skip_existing);
    // Replaces the vocabulary of an earlier call. The stream is a temporary and closes at the end
    // of the line, so the file is complete before the model is read.
    std::ofstream(katalog_ / "vocab.txt") << vocab;
    return wczytaj_parakeet(katalog_.sciezka(), Urzadzenie::procesor);
  }

  KatalogProbny katalog_;
};

TEST_F(SlownikParakeeta, NumbersOrderThePieces) {
  const ModelParakeeta model = wczytaj("\u2581a\u2581b 7\n\n<blk> +9\nc d 3\n");
  EXPECT_THAT(model.slownik, ElementsAre("c d", " a b", "<blk>"));
  EXPECT_EQ(model.pusty, 2u);
}

TEST_F(SlownikParakeeta, NamesWhatIsBroken) {
  // The carriage return stays part of the number and spoils it. 18446744073709551616 is 2 to the
  // power of 64, one more than 64 bits can hold. In the last case each line is right, but the
  // blank is missing.
  const struct {
    const char* vocab;
    std::string blad;
  } przypadki[] = {
      {"a 0\nbez_numeru\n", "vocab: zła linia bez_numeru"},
      {"a 0\r\n", "invalid digit found in string"},
      {"a +\n", "invalid digit found in string"},
      {"a \n", "cannot parse integer from empty string"},
      {"a 18446744073709551616\n", "number too large to fit in target type"},
      {"a 0\n", "vocab bez <blk>"},
  };
  for (const auto& [vocab, blad] : przypadki)
    EXPECT_EQ(tekst_bledu([&] { wczytaj(vocab); }),
              (katalog_ / "vocab.txt").string() + ": " + blad);
}

}  // namespace
}  // namespace muravel
