#include "support/unicode.h"

#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace muravel {

std::u32string znaki(std::string_view utf8) {
  const auto tekst = icu::UnicodeString::fromUTF8(utf8);
  std::u32string wynik;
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

bool alfanumeryczny(char32_t znak) {
  constexpr std::uint32_t liczby = U_GC_ND_MASK | U_GC_NL_MASK | U_GC_NO_MASK;
  return u_isUAlphabetic(UChar32(znak)) || (U_GET_GC_MASK(UChar32(znak)) & liczby) != 0;
}

}  // namespace muravel
