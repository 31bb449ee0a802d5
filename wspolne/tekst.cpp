/*
 * Checks, mends, cuts and fills in texts byte by byte. The UTF-8 functions rest on
 * poprawny_przedrostek, which measures how far a text is valid, and on pierwszy_znak, which judges
 * one character and says how many bytes to skip when it is broken. Functions that return a
 * string_view point into the caller's text, which must outlive the result.
 */
#include "wspolne/tekst.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

#include <fmt/core.h>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

struct Znak {
  std::size_t dlugosc;  // bytes that belong together: a character, or the part of one that is valid
  bool poprawny;
};

// One character at the front of a text that isn't empty, by the table of well-formed sequences.
Znak pierwszy_znak(std::string_view t) {
  const auto bajt = [&](std::size_t i) { return static_cast<std::uint8_t>(t[i]); };
  const std::uint8_t b = bajt(0);
  if (b < 0x80) return {1, true};
  const std::size_t dlugosc = b >= 0xF0 ? 4 : b >= 0xE0 ? 3 : 2;
  // Bytes 0x80 to 0xBF can't begin a character, 0xC0 and 0xC1 would begin overlong forms, and
  // those above 0xF4 would pass U+10FFFF.
  if (b < 0xC2 || b > 0xF4) return {1, false};
  // The second byte has narrower bounds where the first allows overlong forms or surrogates.
  std::uint8_t najmniej = 0x80, najwiecej = 0xBF;
  if (b == 0xE0) najmniej = 0xA0;
  if (b == 0xED) najwiecej = 0x9F;
  if (b == 0xF0) najmniej = 0x90;
  if (b == 0xF4) najwiecej = 0x8F;
  for (std::size_t i = 1; i < dlugosc; ++i) {
    // The size is tested before the byte is read. A failure reports just the bytes that fitted, at
    // least one: E2 82 41 gives 2, so the letter 41 survives as the next character.
    if (i == t.size() || bajt(i) < najmniej || bajt(i) > najwiecej) return {i, false};
    najmniej = 0x80, najwiecej = 0xBF;
  }
  return {dlugosc, true};
}

// Length of the longest prefix that is valid UTF-8; the whole size when the text is.
std::size_t poprawny_przedrostek(std::string_view bajty) {
  std::size_t i = 0;
  while (i < bajty.size()) {
    // Most text is ASCII: eight bytes at a time.
    std::uint64_t osiem;
    while (i + sizeof osiem <= bajty.size()) {
      std::memcpy(&osiem, bajty.data() + i, sizeof osiem);
      // The mask picks the top bit of each byte, which ASCII never sets, so byte order doesn't
      // matter. After a break one character is decoded, then the fast loop is tried again.
      if (osiem & 0x8080808080808080u) break;
      i += sizeof osiem;
    }
    if (i == bajty.size()) break;
    const Znak znak = pierwszy_znak(bajty.substr(i));
    if (!znak.poprawny) break;
    i += znak.dlugosc;
  }
  return i;
}

// What goes with a number: "clip|clips" in English, "klip|klipy|klipów" in Polish.
std::string_view forma(std::string_view formy, std::string_view liczba) {
  // A text that is no number counts as 0 and takes the last form.
  const auto ile = liczba_z_tekstu<std::uint64_t>(liczba).value_or(0);
  // The Polish rule: 2 to 4 and 22 to 24 take the second form, but 12 to 14 the third, as do 5 and
  // 21.
  const bool kilka = ile % 10 >= 2 && ile % 10 <= 4 && (ile % 100 < 12 || ile % 100 > 14);
  for (int pomijane = ile == 1 ? 0 : kilka ? 1 : 2; pomijane > 0; --pomijane) {
    const std::size_t kreska = formy.find('|');
    // With fewer forms than asked for, the last one stays: 5 with "clip|clips" skips once and
    // gives "clips".
    if (kreska != formy.npos) formy.remove_prefix(kreska + 1);
  }
  return formy.substr(0, formy.find('|'));
}

}  // namespace

bool jest_utf8(std::string_view bajty) { return poprawny_przedrostek(bajty) == bajty.size(); }

std::string stratnie_utf8(std::string_view bajty) {
  std::string wynik;
  while (!bajty.empty()) {
    const std::size_t dobre = poprawny_przedrostek(bajty);
    wynik += bajty.substr(0, dobre);
    bajty.remove_prefix(dobre);
    if (bajty.empty()) break;
    wynik += "\uFFFD";
    // At least one byte goes each time, so the loop ends. The break above matters because
    // pierwszy_znak reads the first byte unchecked.
    bajty.remove_prefix(pierwszy_znak(bajty).dlugosc);
  }
  return wynik;
}

std::string tekst_sciezki(const std::filesystem::path& sciezka) {
  // Meant for showing: once a byte has been replaced, the text no longer names the same file.
  return stratnie_utf8(sciezka.native());
}

std::string nazwa_pliku(const std::filesystem::path& sciezka) {
  return tekst_sciezki(sciezka.filename());
}

std::string_view poczatek_nazwy(std::string_view nazwa) {
  const std::string_view poczatek = nazwa.substr(0, 200);
  // The cut at 200 bytes may split a character, and this drops its stray beginning. It also ends
  // the name at any earlier invalid byte.
  return poczatek.substr(0, poprawny_przedrostek(poczatek));
}

std::string male_ascii(std::string_view tekst) {
  std::string wynik(tekst);
  // Bytes of longer UTF-8 characters are all 0x80 or above, so they are never changed.
  for (char& c : wynik)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return wynik;
}

// "{0} {0:klip|klipy|klipów}" with "22" gives "22 klipy": a placeholder with forms yields the
// matching word without the number.
std::string wypelniony(std::string_view szablon, std::span<const std::string> argumenty) {
  std::string wynik;
  while (!szablon.empty()) {
    const std::size_t koniec = szablon.front() == '{' ? szablon.find('}') : szablon.npos;
    const std::string_view wnetrze = koniec == szablon.npos ? "" : szablon.substr(1, koniec - 1);
    const std::size_t formy = std::min(wnetrze.find(':'), wnetrze.size());
    const auto numer = liczba_z_tekstu<std::size_t>(wnetrze.substr(0, formy));
    // Ordinary characters and unknown placeholders are copied one byte at a time. This relies on
    // liczba_z_tekstu finding no number in an empty text; otherwise koniec + 1 would wrap to 0 and
    // the loop would never advance.
    if (!numer || *numer >= argumenty.size()) {
      wynik += szablon.front();
      szablon.remove_prefix(1);
      continue;
    }
    const std::string& argument = argumenty[*numer];
    wynik += formy == wnetrze.size() ? argument : forma(wnetrze.substr(formy + 1), argument);
    szablon.remove_prefix(koniec + 1);
  }
  return wynik;
}

std::string_view przyciety(std::string_view tekst) {
  constexpr std::string_view biale = " \t\n\v\f\r";
  const auto pierwszy = tekst.find_first_not_of(biale);
  // Without this, substr would throw for a text that is all white space.
  if (pierwszy == tekst.npos) return {};
  return tekst.substr(pierwszy, tekst.find_last_not_of(biale) - pierwszy + 1);
}

std::string_view oderwij(std::string_view& tekst, std::string_view znak) {
  const std::string_view poczatek = tekst.substr(0, tekst.find(znak));
  // The minimum covers a missing mark. "a" and "a," both return "a" and leave nothing, so callers
  // can't tell them apart.
  tekst.remove_prefix(std::min(poczatek.size() + znak.size(), tekst.size()));
  return poczatek;
}

std::string w_adresie(std::string_view bajty, std::string_view wprost) {
  std::string wynik;
  for (const char znak : bajty) {
    const bool zwykly = (znak >= 'a' && znak <= 'z') || (znak >= 'A' && znak <= 'Z') ||
                        (znak >= '0' && znak <= '9') || wprost.find(znak) != wprost.npos;
    // The cast matters where char is signed: byte 0xC5 would otherwise be formatted as a negative
    // number.
    wynik +=
        zwykly ? std::string(1, znak) : fmt::format("%{:02X}", static_cast<unsigned char>(znak));
  }
  return wynik;
}

}  // namespace muravel
