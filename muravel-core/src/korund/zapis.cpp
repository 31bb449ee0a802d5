/*
 * Turns the decoder's tokens into words and tidies the resulting list. Tokens are grouped into
 * candidates, and loose punctuation is joined to its neighbours together with its probabilities,
 * so a word's confidence is the mean over all its tokens. Words leave that step with text and
 * confidence alone. The merging of repeated events compares start and end, so it needs words that
 * have been given their times.
 */
#include "korund/zapis.h"

#include <algorithm>
#include <numeric>
#include <string>

#include "korund/slowa.h"
#include "support/unicode.h"

namespace muravel {
namespace {

// A word under way, with what each of its tokens was worth.
struct Kandydat {
  std::u32string tekst;
  std::vector<double> pewnosci;

  bool tylko(std::u32string_view dozwolone) const {
    return tekst.find_first_not_of(dozwolone) == tekst.npos;
  }
  void dolacz(const Kandydat& nastepny) {
    tekst += nastepny.tekst;
    pewnosci.insert(pewnosci.end(), nastepny.pewnosci.begin(), nastepny.pewnosci.end());
  }
  SlowoToru slowo() const {
    return {.tekst = utf8(tekst),
            .pewnosc =
                std::accumulate(pewnosci.begin(), pewnosci.end(), 0.0) / double(pewnosci.size())};
  }
};

std::vector<Kandydat> kandydaci(const TokenizerBpe& tokenizer, const ZapisOkna& zapis) {
  std::vector<Kandydat> wynik;
  // One iterator runs through all the words, so a candidate dropped below has still used up its
  // probabilities and the later ones keep their own.
  auto pewnosc = zapis.pewnosci.begin();
  for (const CzescTekstu& czesc : podziel_na_slowa(tokenizer, zapis.tokeny)) {
    Kandydat kandydat{std::u32string(bez_odstepow(znaki(czesc.tekst)))};
    // The models learned from words whose tokens without text take no probability.
    for (const TokenKorunda token : czesc.tokeny)
      if (token < tokenizer.koniec()) kandydat.pewnosci.push_back(*pewnosc++);
    if (!kandydat.tekst.empty() && kandydat.tekst.find(U"<|") == std::u32string::npos)
      wynik.push_back(std::move(kandydat));
  }
  return wynik;
}

}  // namespace

std::vector<SlowoToru> slowa_z_tokenow(const TokenizerBpe& tokenizer, const ZapisOkna& zapis) {
  constexpr std::u32string_view zamykajace = U"!\"'),.:?]}\u201D\u2026\u3001\u3002！，：？";
  constexpr std::u32string_view otwierajace = U"\"'([{\u00BF\u201C";
  std::vector<Kandydat> z_koncami;
  // Closing marks go first, then opening ones: "(", "tak", ")" and "." become "(" and "tak).", and
  // then "(tak).". Quotes in both sets count as closing unless they come first.
  for (Kandydat& kandydat : kandydaci(tokenizer, zapis)) {
    if (!z_koncami.empty() && kandydat.tylko(zamykajace))
      z_koncami.back().dolacz(kandydat);
    else
      z_koncami.push_back(std::move(kandydat));
  }
  std::vector<Kandydat> cale;
  for (Kandydat& kandydat : z_koncami) {
    if (!cale.empty() && cale.back().tylko(otwierajace))
      cale.back().dolacz(kandydat);
    else
      cale.push_back(std::move(kandydat));
  }
  std::vector<SlowoToru> slowa;
  for (const Kandydat& kandydat : cale) slowa.push_back(kandydat.slowo());
  return slowa;
}

std::vector<SlowoToru> scal_myslniki(std::vector<SlowoToru> slowa) {
  std::vector<SlowoToru> wynik;
  for (SlowoToru& slowo : slowa) {
    const bool myslnik = slowo.tekst == "—" || slowo.tekst == "–" || slowo.tekst == "-";
    if (!myslnik || wynik.empty()) {
      wynik.push_back(std::move(slowo));
      continue;
    }
    SlowoToru& urwane = wynik.back();
    urwane.koniec = std::max(urwane.koniec, slowo.koniec);
    if (urwane.tekst.ends_with('-')) continue;
    std::u32string tekst = znaki(urwane.tekst);
    // A dash after "no," makes it "no-". If the word is nothing but such marks, `npos` + 1 is 0
    // and the whole text goes, leaving "-".
    tekst.erase(tekst.find_last_not_of(U",.!?\u2026") + 1);
    urwane.tekst = utf8(tekst) + "-";
  }
  return wynik;
}

bool wykryj_petle(std::span<const SlowoToru> slowa) {
  // The loop doesn't advance `slowa` itself; the call has to move it past each word it returns.
  std::vector<std::string> formy;
  while (auto forma = znajdz_slowo_znormalizowane(slowa)) formy.push_back(std::move(*forma));
  for (std::size_t dlugosc = 1; dlugosc <= 6; ++dlugosc) {
    const std::size_t powtorzen = dlugosc == 1 ? 6 : 4;
    // So many words in a row that equal the one a phrase before them.
    std::size_t rownych = 0;
    // Four rounds of a phrase of 2 words are 8 words, of which the last 6 equal the one two places
    // before: 2 * (4 - 1). One mismatch starts the count again.
    for (std::size_t i = dlugosc; i < formy.size(); ++i) {
      rownych = formy[i] == formy[i - dlugosc] ? rownych + 1 : 0;
      if (rownych == dlugosc * (powtorzen - 1)) return true;
    }
  }
  return false;
}

std::vector<SlowoToru> scal_dublowane_zdarzenia(std::vector<SlowoToru> slowa) {
  const auto klucz = [](const SlowoToru& slowo) {
    const std::string tekst = male_litery(slowo.tekst);
    return tekst.substr(0, tekst.find_last_not_of(",.!?") + 1);
  };
  std::vector<SlowoToru> wynik;
  for (SlowoToru& slowo : slowa) {
    const std::string tekst = klucz(slowo);
    // Only texts in brackets are merged, so real repeated words stay. "(oddech)" ending at 3.00
    // and "(Oddech)." starting at 3.02 become one; the kept entry's end moves on, so a third can
    // join it as well.
    const bool powtorzone = tekst.starts_with('(') && tekst.ends_with(')') && !wynik.empty() &&
                            klucz(wynik.back()) == tekst &&
                            slowo.start - wynik.back().koniec < 0.05;
    if (powtorzone)
      wynik.back().koniec = std::max(wynik.back().koniec, slowo.koniec);
    else
      wynik.push_back(std::move(slowo));
  }
  return wynik;
}

}  // namespace muravel
