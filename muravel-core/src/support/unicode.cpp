/*
 * Turns UTF-8 into code points and back, lowercases text and sorts characters into kinds, leaving
 * the Unicode rules to ICU. Text passes through ICU's own UTF-16 string on the way. Trimming rests
 * on the same classification as everything else here, so the two agree on what white space is.
 */
#include "support/unicode.h"

#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace muravel {

std::u32string znaki(std::string_view utf8) {
  const auto tekst = icu::UnicodeString::fromUTF8(utf8);
  std::u32string wynik;
  // Steps by whole characters: one beyond U+FFFF takes two UTF-16 units, so the index goes from 0
  // to 2 there.
  for (std::int32_t i = 0; i < tekst.length(); i = tekst.moveIndex32(i, 1))
    wynik.push_back(char32_t(tekst.char32At(i)));
  return wynik;
}

std::string utf8(std::u32string_view znaki) {
  icu::UnicodeString tekst;
  for (const char32_t znak : znaki) tekst.append(UChar32(znak));
  std::string wynik;
  return tekst.toUTF8String(wynik);
}

std::string male_litery(std::string_view utf8) {
  std::string wynik;
  return icu::UnicodeString::fromUTF8(utf8).toLower(icu::Locale::getRoot()).toUTF8String(wynik);
}

RodzajZnaku rodzaj_znaku(char32_t znak) {
  constexpr std::uint32_t liczby = U_GC_ND_MASK | U_GC_NL_MASK | U_GC_NO_MASK;
  const auto punkt = UChar32(znak);
  // Numbers come before letters because some characters are both: the Roman numeral Ⅷ is a letter
  // number and also alphabetic, and counts as a number.
  if (U_GET_GC_MASK(punkt) & liczby) return RodzajZnaku::liczba;
  if (u_isUAlphabetic(punkt)) return RodzajZnaku::litera;
  if (u_isUWhiteSpace(punkt)) return RodzajZnaku::odstep;
  return RodzajZnaku::inny;
}

// The result points into the caller's text, which has to outlive it.
std::u32string_view bez_odstepow(std::u32string_view znaki) {
  const auto odstep = [](char32_t znak) { return rodzaj_znaku(znak) == RodzajZnaku::odstep; };
  while (!znaki.empty() && odstep(znaki.front())) znaki.remove_prefix(1);
  while (!znaki.empty() && odstep(znaki.back())) znaki.remove_suffix(1);
  return znaki;
}

}  // namespace muravel
