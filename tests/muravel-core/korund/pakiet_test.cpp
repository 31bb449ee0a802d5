/*
 * Checks the loading of a model package: token tables, alphabet, settings and the weights of a
 * small classifier. The fixture writes a complete package into a directory of its own, and a test
 * then overwrites one file and loads again, either to read the values or to compare the error
 * text. Broken metadata or weights must stop the load with a message that names the file, while
 * broken settings fall back to defaults. The last tests check the widening of half precision
 * numbers and the arithmetic of the classifier.
 */
#include "korund/pakiet.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <fstream>
#include <sstream>

#include <fmt/format.h>

#include "foldery.h"
#include "katalog_probny.h"
#include "korund/safetensors.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using testing::StartsWith;
using testing::UnorderedElementsAre;

// Copies the numbers as they lie in memory. The safetensors format is little-endian, so the files
// built here are right only on a little-endian machine.
template <class T>
std::string bajty(const std::vector<T>& liczby) {
  return {reinterpret_cast<const char*>(liczby.data()), liczby.size() * sizeof(T)};
}

// Builds the file layout: eight bytes with the length of the header, the JSON header, then the
// data. The data_offsets in a header count from the start of the data, not of the file.
std::string safetensors(const std::string& naglowek, const std::string& dane) {
  return bajty(std::vector<std::uint64_t>{naglowek.size()}) + naglowek + dane;
}

class PakietKorundaTest : public testing::Test {
 protected:
  // A package that loads; a test then breaks one file of it.
  PakietKorundaTest() {
    for (const char* nazwa : {"multilingual.tiktoken", "mel_filters_128.f32"})
      std::filesystem::copy(modele_probne / "korund8_pakiet" / nazwa, katalog_.sciezka());
    // Entries of the wrong kind are there to be skipped: "x" among the start tokens, and 51866, -1
    // and 2.5 among the suppressed ones, which leaves only token 3.
    zapisz(
        "tokenizer_meta.json",
        R"({"pl":{"pocz":[7,8,"x"]},"en":{"pocz":[9]},"spacja":32,"tlumione":[3,51866,-1,2.5]})");
    // The number 5 and the empty string must not use up a label, so "ż" gets 3 and "&" gets 4.
    // "(tap)" points to a character outside the alphabet, and "x" has no text to point to.
    zapisz("ctc_meta.json",
           R"json({"alfabet":[" ","a",5,"","ż","&"],
                   "zdarzenia":{"(laugh)":"&","(tap)":"%","x":1}})json");
    zapisz("tor.json", R"({"slownik":"v4","okno":20,"dubel":true,"znaki":1})");
    // All four tensors lie in one block: 1280 means, a matrix of 1280 rows by 64 columns, 64
    // verdict weights and one bias. What isn't set below stays 0, the means included.
    std::vector<float> wagi(1280 + 1280 * 64 + 64 + 1);
    std::fill_n(&wagi[1280], 64, 2.0f);  // the first input counts in every projection
    wagi[1280 + 1280 * 64] = 3;          // only the first projection counts in the verdict
    wagi.back() = 0.5;
    // Offsets are in bytes, four to a number: the means end at 1280 * 4 = 5120, the matrix at 5120
    // + 81920 * 4 = 332800, the verdict weights at 333056 and the bias at 333060.
    zapisz("korund_mozg.safetensors", safetensors(R"({"__metadata__":{"format":"pt"},
      "pca_mu":{"dtype":"F32","shape":[1280],"data_offsets":[0,5120]},
      "pca_W":{"dtype":"F32","shape":[1280,64],"data_offsets":[5120,332800]},
      "werdykt_w":{"dtype":"F32","shape":[64],"data_offsets":[332800,333056]},
      "werdykt_b":{"dtype":"F32","shape":[1],"data_offsets":[333056,333060]}})",
                                                  bajty(wagi)));
  }

  void zapisz(const std::string& nazwa, const std::string& tresc) {
    // The temporary stream closes at the end of the statement, so the file is complete before
    // anything loads it.
    std::ofstream(katalog_ / nazwa) << tresc;
  }

  // Leaves the broken file in place. A test that goes on to break another one must first write the
  // good text back.
  std::string blad(const std::string& nazwa, const std::string& tresc) {
    zapisz(nazwa, tresc);
    return tekst_bledu([&] { wczytaj_pakiet_korunda(katalog_.sciezka()); });
  }

  KatalogProbny katalog_;
};

TEST_F(PakietKorundaTest, KnowsTokensAndLetters) {
  const PakietKorunda pakiet = wczytaj_pakiet_korunda(katalog_.sciezka());
  EXPECT_THAT(pakiet.tokeny.pocz,
              UnorderedElementsAre(Pair("pl", ElementsAre(7, 8)), Pair("en", ElementsAre(9))));
  EXPECT_EQ(pakiet.tokeny.spacja, 32u);
  ASSERT_EQ(pakiet.tokeny.tlumienie.size(), 51866u);
  // Suppression is a table with one entry for each token: 0 leaves a token alone and minus
  // infinity rules it out.
  EXPECT_EQ(std::ranges::count(pakiet.tokeny.tlumienie, 0.0f), 51865);
  EXPECT_EQ(pakiet.tokeny.tlumienie[3], -INFINITY);

  const AlfabetKorunda& alfabet = pakiet.alfabet;
  EXPECT_THAT(alfabet.etykiety,
              UnorderedElementsAre(Pair(U' ', 1), Pair(U'a', 2), Pair(U'ż', 3), Pair(U'&', 4)));
  EXPECT_EQ(alfabet.klas, 5u);
  EXPECT_EQ(alfabet.spacja(), 1u);
  EXPECT_THAT(alfabet.zdarzenia, UnorderedElementsAre(Pair("(laugh)", U'&'), Pair("(tap)", U'%')));
  EXPECT_THAT(alfabet.etykiety_zdarzen, ElementsAre(4));
}

TEST_F(PakietKorundaTest, NamesTheBrokenFile) {
  // The cases for one file follow the order of its checks: each later text has what the one before
  // it lacked. Token 51866 is one past the last, as numbers start at 0.
  const struct {
    const char *plik, *tresc, *blad;
  } przypadki[] = {
      {"tokenizer_meta.json", R"({"en":{"pocz":[1]}})", "tokenizer_meta.json: brak pl.pocz"},
      {"tokenizer_meta.json", R"({"pl":{"pocz":[]}})", "tokenizer_meta.json: brak pl.pocz"},
      {"tokenizer_meta.json", R"({"pl":{"pocz":[51866]}})",
       "tokenizer_meta.json: nie ma tokenu 51866"},
      {"tokenizer_meta.json", R"({"pl":{"pocz":[1]},"spacja":-1})",
       "tokenizer_meta.json: brak spacja"},
      {"tokenizer_meta.json", R"({"pl":{"pocz":[1]},"spacja":1})",
       "tokenizer_meta.json: brak tlumione"},
      {"ctc_meta.json", R"([])", "ctc_meta.json: alfabet"},
      {"ctc_meta.json", R"({"alfabet":["a"]})", "ctc_meta.json: zdarzenia"},
      {"ctc_meta.json", R"({"alfabet":["a"],"zdarzenia":{}})",
       "ctc_meta.json: brak spacji w alfabecie"},
  };
  for (const auto& [plik, tresc, oczekiwany] : przypadki) {
    const std::string dobra =
        (std::ostringstream() << std::ifstream(katalog_ / plik).rdbuf()).str();
    EXPECT_EQ(blad(plik, tresc), oczekiwany);
    // Text that isn't JSON must be reported under the file name too. Only the beginning is
    // compared, as the rest isn't fixed here.
    EXPECT_THAT(blad(plik, "{"), StartsWith(std::string(plik) + ": "));
    zapisz(plik, dobra);
  }
}

TEST_F(PakietKorundaTest, SettingsKeepTheirDefaultsWhereTheFileIsWrong) {
  const UstawieniaToru domyslne;
  const auto tor = [&](const char* tresc) {
    zapisz("tor.json", tresc);
    return wczytaj_tor(katalog_ / "tor.json");
  };
  EXPECT_EQ(tor(R"({"slownik":"v4","znaki":true,"kontekst":1,"dubel":true,"okno":30})"),
            (UstawieniaToru{SlownikKorunda::v4, true, 1, true, 30}));
  // A value of the wrong type or out of range must not stop the load, nor must a file that isn't a
  // JSON object.
  for (const char* tresc : {"", "[]", "{", R"({"slownik":"v5","znaki":1,"kontekst":"1","okno":0})",
                            R"({"okno":-1})", R"({"okno":30.5})", R"({"okno":1e999})"})
    EXPECT_EQ(tor(tresc), domyslne) << tresc;
  EXPECT_EQ(wczytaj_tor(katalog_ / "no such file"), domyslne);
}

TEST_F(PakietKorundaTest, BrokenWeightsAreRefused) {
  const std::string plik = (katalog_ / "korund_mozg.safetensors").string();
  const auto blad_wag = [&](const std::string& tresc) {
    return blad("korund_mozg.safetensors", tresc);
  };
  const std::string jeden = bajty(std::vector<float>{1});
  // Seven bytes can't hold the length of the header, which takes eight.
  EXPECT_EQ(blad_wag("1234567"), plik + ": za krótki");
  // Read as unsigned, -1 is the largest 64-bit length, far beyond the end of the file.
  EXPECT_EQ(blad_wag(bajty(std::vector<std::int64_t>{-1})), plik + ": urwany nagłówek");
  EXPECT_EQ(blad_wag(safetensors("[]", "")), plik + ": nagłówek safetensors");
  EXPECT_EQ(blad_wag(safetensors(R"({"a":{"dtype":"BF16","data_offsets":[0,2]}})", jeden)),
            plik + ": a ma typ BF16");
  EXPECT_EQ(blad_wag(safetensors(R"({"a":{"dtype":"F32"}})", jeden)), plik + ": data_offsets");
  // With four bytes of data these bounds reach past the end, run backwards, lack the second bound
  // or are negative.
  for (const char* granice : {"[0,5]", "[4,0]", "[0]", "[-4,0]"})
    EXPECT_THAT(blad_wag(safetensors(
                    fmt::format(R"({{"a":{{"dtype":"F32","data_offsets":{}}}}})", granice), jeden)),
                StartsWith(plik + ": "));
  EXPECT_EQ(blad_wag(safetensors("{}", "")), plik + ": brak pca_mu");
  EXPECT_THAT(blad_wag(safetensors(R"({"pca_mu":{"dtype":"F32","data_offsets":[0,4]}})", jeden)),
              HasSubstr("pca_mu ma 1 wartości"));
}

TEST_F(PakietKorundaTest, WidensHalfPrecision) {
  // Seven bytes hold three whole numbers, and the odd byte is dropped. 0xC500 is -(1 + 256/1024) *
  // 4 = -5, and 0x0001 is the smallest subnormal, 2^-24.
  zapisz("polowki", safetensors(R"({"a":{"dtype":"F16","data_offsets":[0,7]}})",
                                bajty(std::vector<std::uint16_t>{0x3C00, 0xC500, 0x0001, 0})));
  EXPECT_THAT(wczytaj_safetensors(katalog_ / "polowki"),
              ElementsAre(Pair("a", ElementsAre(1, -5, std::ldexp(1.0f, -24)))));
}

TEST_F(PakietKorundaTest, TheBrainJudgesAnEmbedding) {
  const MozgKorunda mozg = wczytaj_mozg(katalog_ / "korund_mozg.safetensors");
  // Only the first input is set and the means are 0, so each projection is twice that input, after
  // rounding to half precision and before clamping to the range from -5 to 5.
  const auto osadz = [&](float pierwsza) {
    std::vector<float> osadzenie(1280);
    osadzenie[0] = pierwsza;
    return klasyfikator_pca(mozg, osadzenie);
  };
  const struct {
    float wejscie, rzut;
  } przypadki[] = {
      {1, 2},
      {-7, -5},             // clamped
      {1.00048828125f, 2},  // halfway between two numbers of half precision: to the even one
      {1.00146484375f, 2.00390625f},
      {1e-8f, 0},  // no number of half precision, but not an empty embedding either
      {65520, 5},  // infinite in half precision
  };
  for (const auto& [wejscie, rzut] : przypadki) {
    const WynikPca wynik = osadz(wejscie);
    EXPECT_EQ(wynik.rzuty[0], rzut) << wejscie;
    // The bias is 0.5 and only the first projection has a weight, 3. An input of 1 gives a
    // projection of 2 and a logit of 0.5 + 3 * 2 = 6.5.
    EXPECT_EQ(wynik.logit, 0.5 + 3 * rzut) << wejscie;
    EXPECT_FALSE(wynik.puste);
  }
  EXPECT_TRUE(osadz(0).puste);
  // An empty embedding gets no verdict at all: without the special case the bias would make this
  // 0.5.
  EXPECT_EQ(osadz(0).logit, 0);
}

}  // namespace
}  // namespace muravel
