/*
 * Checks how words are spelled and classed under two vocabularies, v3 and v4, how they are
 * stripped for comparison and how they are numbered. The spelling comes first and the class is
 * taken from its result, so a filler or an event is recognised in its normal form.
 */
#include "korund/slowa.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

using enum KlasaSlowa;
using enum SlownikKorunda;
using testing::ElementsAre;

TEST(SlowaKorunda, SpellingAndClassOfAWord) {
  // Punctuation around a filler survives the change: "uhh?!" becomes "eee?!" in v4, while v3
  // doesn't know it and takes it for a plain word. A hyphen marks a cut word only at its beginning
  // or end, so "e-mail" stays whole.
  const struct {
    SlownikKorunda slownik;
    const char* napisane;
    const char* znormalizowane;
    KlasaSlowa klasa;
  } przypadki[] = {
      {v3, "Yy,", "yyy,", wypelniacz},
      {v4, "Yy,", "yyy,", wypelniacz},
      {v3, "…Ee", "…eee", wypelniacz},
      {v3, "…Eee", "…Eee", wypelniacz},  // right already: stays as written
      {v3, "mmm", "mhm", wypelniacz},
      {v4, "mmm", "mmm", wypelniacz},
      {v4, "uhh?!", "eee?!", wypelniacz},
      {v3, "uhh?!", "uhh?!", slowo},
      {v4, "(Wdech)", "(inhale)", oddech},
      {v3, "(Wdech)", "(Wdech)", oddech},
      {v4, "(ŚMIECH)", "(laugh)", zdarzenie},
      {v4, "(Cough)", "(cough)", zdarzenie},
      {v4, "(śmiech).", "(śmiech).", zdarzenie},  // with a full stop it's no tag
      {v3, "przy-", "przy-", urwane},
      {v4, "-dzie", "-dzie", urwane},
      {v4, "e-mail", "e-mail", slowo},
      {v4, "Żółw.", "Żółw.", slowo},
      {v4, "?!", "?!", slowo},
      {v4, "", "", slowo},
  };
  for (const auto& [slownik, napisane, znormalizowane, klasa] : przypadki) {
    EXPECT_EQ(normalizuj_wypelniacze(slownik, napisane), znormalizowane);
    EXPECT_EQ(klasa_slowa(slownik, znormalizowane), klasa) << napisane;
  }
}

TEST(SlowaKorunda, BareFormsCompareWords) {
  EXPECT_EQ(forma_alfanumeryczna("co_to?"), "co_to");
  EXPECT_EQ(forma_alfanumeryczna("Łódź!"), "Łódź");
  EXPECT_EQ(forma_alfanumeryczna("„½” – Ⅳ"), "½Ⅳ");

  const std::vector<SlowoToru> slowa = {{"Łódź,"}, {"…"}, {"–"}, {"to!"}, {"?"}};
  // Each call moves this span past the word it returns and skips words of punctuation alone, so
  // the calls must come in this order.
  std::span<const SlowoToru> reszta = slowa;
  EXPECT_EQ(znajdz_slowo_znormalizowane(reszta), "łódź");
  EXPECT_EQ(znajdz_slowo_znormalizowane(reszta), "to");
  EXPECT_EQ(znajdz_slowo_znormalizowane(reszta), std::nullopt);
}

TEST(SlowaKorunda, WordsAreNumberedByFirstAppearance) {
  // The map carries over to the second call: "a" keeps its 1 and "c" gets the next free number, 2.
  std::map<std::string, std::size_t> indeks;
  EXPECT_THAT(indeksuj_slowa(std::vector<std::string>{"b", "a", "b"}, indeks),
              ElementsAre(0, 1, 0));
  EXPECT_THAT(indeksuj_slowa(std::vector<std::string>{"c", "a"}, indeks), ElementsAre(2, 1));
}

}  // namespace
}  // namespace muravel
