/*
 * Checks how tokens become words and how those words are tidied: punctuation is joined, dashes are
 * folded in, loops are noticed and doubled events merged. The two helpers at the top turn plain
 * strings into words and back, so that cases can be written as text; words made that way have
 * nothing but their text set.
 */
#include "korund/zapis.h"

#include <gmock/gmock.h>

#include "foldery.h"
#include "slowo.h"

namespace muravel {
namespace {

using testing::ElementsAre;

using Teksty = std::vector<std::string>;

std::vector<SlowoToru> slowa(const Teksty& teksty) {
  std::vector<SlowoToru> wynik;
  for (const std::string& tekst : teksty) wynik.push_back({.tekst = tekst});
  return wynik;
}

Teksty teksty(const std::vector<SlowoToru>& slowa) {
  Teksty wynik;
  for (const SlowoToru& slowo : slowa) wynik.push_back(slowo.tekst);
  return wynik;
}

TEST(ZapisKorunda, PunctuationJoinsItsWord) {
  const TokenizerBpe tokenizer =
      wczytaj_tiktoken(modele_probne / "korund8_pakiet/multilingual.tiktoken");
  const auto przeczytaj = [&](const char* tekst) {
    ZapisOkna zapis{.tokeny = koduj_tekst(tokenizer, tekst)};
    // One probability per token, all equal, since these cases look only at the text.
    zapis.pewnosci.resize(zapis.tokeny.size(), 0.5);
    return slowa_z_tokenow(tokenizer, zapis);
  };
  const struct {
    const char* tekst;
    Teksty slowa;
  } przypadki[] = {
      {" tak,?", {"tak,?"}},
      {" (“ nie", {"(“nie"}},
      {" ¿ to ?", {"¿to?"}},
      {" dobrze. – żółć…", {"dobrze.", "–", "żółć…"}},
      {" \"tak\" nie", {"\"tak\"", "nie"}},
      {", tak", {",", "tak"}},  // no word before it
      {"  ", {}},
      {"", {}},
  };
  for (const auto& [tekst, oczekiwane] : przypadki)
    EXPECT_EQ(teksty(przeczytaj(tekst)), oczekiwane) << tekst;

  // The models learned from words to which tokens without text left their probabilities.
  const auto tak = koduj_tekst(tokenizer, " tak").front();
  // A word's probability is the mean over its own token and the textless or punctuation tokens
  // before it. The first takes in the time token, (0.3 + 0.9) / 2 = 0.6. The comma and question
  // mark add their text to the first word but their probabilities to the second, (0.6 + 0.7 + 0.8)
  // / 3 = 0.7.
  const std::vector<SlowoToru> z_czasem = slowa_z_tokenow(
      tokenizer, {{tokenizer.koniec() + 5, tak, ',', '?', tak}, {0.3, 0.9, 0.6, 0.7, 0.8}});
  ASSERT_EQ(teksty(z_czasem), (Teksty{"tak,?", "tak"}));
  EXPECT_DOUBLE_EQ(z_czasem[0].pewnosc, 0.6);
  EXPECT_DOUBLE_EQ(z_czasem[1].pewnosc, 0.7);
}

TEST(ZapisKorunda, ADashCutsTheWordBeforeItOff) {
  // A dash replaces the punctuation that ended the word before it, and a second dash in a row adds
  // nothing. The leading dash has no word to join and stays, as does the hyphen inside a word.
  EXPECT_EQ(teksty(scal_myslniki(slowa({"—", "dobrze.…", "—", "-", "to", "–", "a-b"}))),
            (Teksty{"—", "dobrze-", "to-", "a-b"}));
}

TEST(ZapisKorunda, NoticesLoops) {
  const struct {
    Teksty fraza;
    int razy;
    bool petla;
  } przypadki[] = {
      {{"To"}, 5, false},
      {{"To"}, 6, true},
      {{"to", "To!", "…", "TO"}, 2, true},  // the same word six times
      {{"to", "jest"}, 3, false},
      {{"to", "jest"}, 4, true},
      {{"a", "b", "c", "d", "e", "f"}, 4, true},
      {{"a", "b", "c", "d", "e", "f", "g"}, 4, false},
      {{"…"}, 9, false},
  };
  for (const auto& [fraza, razy, petla] : przypadki) {
    Teksty tekst = {"no", "więc"};
    for (int i = 0; i < razy; ++i) tekst.insert(tekst.end(), fraza.begin(), fraza.end());
    tekst.push_back("koniec");
    EXPECT_EQ(wykryj_petle(slowa(tekst)), petla) << fraza.front() << " " << razy;
  }
}

TEST(ZapisKorunda, RepeatedEventsBecomeOne) {
  const auto scalone = [](double kiedy, const char* drugie) {
    return scal_dublowane_zdarzenia({{"(śmiech)", 1, 1.4}, {drugie, kiedy, 1.7}});
  };
  // A gap of 0.03 s merges the two, one of 0.06 s doesn't. The first text and start are kept, with
  // the end of the second.
  EXPECT_THAT(scalone(1.43, "(Śmiech)."), ElementsAre(SlowoToru{"(śmiech)", 1, 1.7}));
  EXPECT_EQ(scalone(1.46, "(Śmiech).").size(), 2u);
  EXPECT_EQ(scalone(1.43, "(kaszel)").size(), 2u);
  // Plain words may be repeated, even without a gap.
  EXPECT_EQ(scal_dublowane_zdarzenia({{"tak", 1, 1.4}, {"tak", 1.4, 1.7}}).size(), 2u);
}

}  // namespace
}  // namespace muravel
