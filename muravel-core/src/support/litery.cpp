/*
 * Lowers the case of UTF-8 text by way of ICU's UTF-16 strings; the root locale keeps the system's
 * language out of it.
 */
#include "support/litery.h"

#include <unicode/locid.h>
#include <unicode/unistr.h>

namespace muravel {

std::string male_litery(std::string_view tekst) {
  std::string wynik;
  icu::UnicodeString::fromUTF8({tekst.data(), static_cast<std::int32_t>(tekst.size())})
      .toLower(icu::Locale::getRoot())
      .toUTF8String(wynik);
  return wynik;
}

}  // namespace muravel
