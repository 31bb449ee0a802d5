/*
 * Checks a byte pair tokenizer from its file to the split of tokens into words. Each test writes a
 * token file, as a rule with the 256 single bytes first and its own tokens from 256 on, and loads
 * it. Texts are then encoded, or tokens decoded and cut into characters and words. As byte tokens
 * have the value of their byte as number, the tests can write 'a' for a token.
 */
#include "korund/tokenizer.h"

#include <gmock/gmock.h>

#include <fstream>

#include "katalog_probny.h"
#include "support/base64.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;

using Teksty = std::vector<std::string>;

class Tokenizer : public testing::Test {
 protected:
  // One line of the file: the token in base64, a space and its number.
  static std::string linia(std::string_view token, std::size_t numer) {
    std::string wynik;
    dopisz_base64(wynik, std::as_bytes(std::span(token)));
    return wynik + " " + std::to_string(numer) + "\n";
  }

  // All bytes, then these tokens.
  static std::string plik(const Teksty& tokeny) {
    std::string tresc;
    for (int bajt = 0; bajt < 256; ++bajt) tresc += linia(std::string(1, char(bajt)), bajt);
    for (std::size_t i = 0; i < tokeny.size(); ++i) tresc += linia(tokeny[i], 256 + i);
    return tresc;
  }

  // Replaces the file of an earlier call, so a test can load several tables in turn.
  TokenizerBpe wczytaj(const std::string& tresc) {
    std::ofstream(sciezka_) << tresc;
    return wczytaj_tiktoken(sciezka_);
  }

  // What each token of the text stands for.
  static Teksty tokeny(const TokenizerBpe& tokenizer, std::string_view tekst) {
    Teksty wynik;
    for (const TokenKorunda token : koduj_tekst(tokenizer, tekst))
      wynik.push_back(tokenizer.bajty[token]);
    return wynik;
  }

  static Teksty teksty(const std::vector<CzescTekstu>& czesci) {
    Teksty wynik;
    for (const CzescTekstu& czesc : czesci) wynik.push_back(czesc.tekst);
    return wynik;
  }

  // Must be declared before sciezka_, which is built from it: members are initialised in the order
  // of their declaration.
  KatalogProbny katalog_;
  std::filesystem::path sciezka_ = katalog_ / "tokeny";
};

TEST_F(Tokenizer, ReadsWhatIsRightInItsFile) {
  // Each of these lines has something wrong with its number and must be skipped; otherwise "a"
  // would lose the number that its byte has.
  const std::string zle = "YQ==\nYQ== 1 2\nYQ== x\nYQ== -1\nYQ== + \n\n";
  const TokenizerBpe tokenizer = wczytaj(plik({"tak"}) + zle + "bmll +300\r\n");
  // The end token comes right after the highest number read, 300. The plus sign and the carriage
  // return in that line are accepted, and 299, which no line names, stays empty.
  EXPECT_EQ(tokenizer.koniec(), 301u);
  EXPECT_EQ(tokenizer.bajty[299], "");
  EXPECT_THAT(koduj_tekst(tokenizer, "tak-nie"), ElementsAre(256, '-', 300));
  EXPECT_THAT(koduj_tekst(tokenizer, ""), ElementsAre());
}

TEST_F(Tokenizer, NamesWhatIsWrongWithItsFile) {
  const std::string nazwa = sciezka_.string();
  EXPECT_EQ(tekst_bledu([&] { wczytaj("AA== x\n"); }), nazwa + ": brak tokenu bajtu 0");
  // Each of the first lines has 7 characters: four of base64, a space, a digit and a line feed.
  // Two of them leave bytes 0 and 1, so byte 2 is the first one missing.
  EXPECT_EQ(tekst_bledu([&] { wczytaj(plik({}).substr(0, 7 * 2)); }),
            nazwa + ": brak tokenu bajtu 2");
  // The decoder can't say them, and a table up to there wouldn't fit into memory.
  EXPECT_EQ(tekst_bledu([&] { wczytaj("AA== 18446744073709551615\n"); }),
            nazwa + ": nie ma tokenu 18446744073709551615");
  EXPECT_EQ(tekst_bledu([&] { wczytaj_tiktoken("brak"); }), "brak: No such file or directory");
}

TEST_F(Tokenizer, JoinsTheMostFrequentPairsInsideAPiece) {
  // A lower number means a more frequent token, which is joined first. "ll" comes before "'l", so
  // "'ll" becomes "'" and "ll". Joining goes two at a time, so "bó" also needs "ó", whose two
  // bytes must meet first.
  const TokenizerBpe tokenizer = wczytaj(plik(
      {"bc", "ab", "abc d", " b", "  ", "'s", "'S", "a1", "\t ", "ll", "'l", "!'", "ó", "bó"}));
  const struct {
    const char* tekst;
    Teksty tokeny;
  } przypadki[] = {
      {"abc", {"a", "bc"}},              // not "ab" and "c"
      {"abc d", {"a", "bc", " ", "d"}},  // no token over the border of two words
      {"a  b", {"a", " ", " b"}},        // white space leaves one space to the word
      {"a  ", {"a", "  "}},              // unless the text ends
      {"\t b", {"\t", " b"}},
      {"a's", {"a", "'s"}},
      {"a'S", {"a", "'", "S"}},
      {"a'll", {"a", "'", "ll"}},
      {"a1", {"a", "1"}},
      {"!'s", {"!'", "s"}},  // other characters run on
      {"bó", {"bó"}},
  };
  for (const auto& [tekst, oczekiwane] : przypadki)
    EXPECT_EQ(tokeny(tokenizer, tekst), oczekiwane) << tekst;
}

TEST_F(Tokenizer, CutsTokensWhereCharactersAndWordsEnd) {
  const TokenizerBpe tokenizer = wczytaj(plik({}));
  const TokenKorunda koniec = tokenizer.koniec();
  // 0xC5 and 0xBC together make "ż". 0xFF can't occur in UTF-8, and the last 0xC5 lacks its second
  // byte, so each of them becomes a replacement character.
  const std::vector<TokenKorunda> zolw = {koniec, 0xC5, 0xBC, 'a', 0xFF, 'b', 0xC5};
  EXPECT_EQ(dekoduj_tokeny(tokenizer, zolw), "ża\uFFFDb\uFFFD");
  EXPECT_THAT(podziel_na_znaki(tokenizer, zolw),
              ElementsAre(CzescTekstu{"", {koniec}}, CzescTekstu{"ż", {0xC5, 0xBC}},
                          CzescTekstu{"a", {'a'}}, CzescTekstu{"\uFFFD", {0xFF}},
                          CzescTekstu{"b", {'b'}}, CzescTekstu{"\uFFFD", {0xC5}}));

  const TokenizerBpe pary = wczytaj(plik({"()", ")("}));
  // Here 256 is "()" and 257 is ")(". The first begins a new word, while the second stays with the
  // "d" before it. The last number lies past the end token and forms a part without text.
  const std::vector<TokenKorunda> tekst = {' ', 'a', 'b', ',', ' ', 'c', 256, 'd', 257, koniec + 2};
  EXPECT_EQ(teksty(podziel_na_slowa(pary, tekst)), (Teksty{" ab", ",", " c", "()d)(", ""}));
}

}  // namespace
}  // namespace muravel
