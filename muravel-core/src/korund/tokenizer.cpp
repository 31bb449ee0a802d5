#include "korund/tokenizer.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

#include "platforma/pliki.h"
#include "support/base64.h"
#include "support/unicode.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

constexpr char32_t nieczytelny = U'\uFFFD';

// Empty when the text isn't base64.
std::string bajty_tokenu(std::string_view zapis) {
  std::string bajty(bajtow_w_base64(zapis), '\0');
  return z_base64(zapis, std::as_writable_bytes(std::span(bajty))) ? bajty : "";
}

// A line is a token's bytes in base64, a space and its number; other lines don't count.
TokenizerBpe z_tekstu(std::string_view tekst) {
  TokenizerBpe tokenizer;
  while (!tekst.empty()) {
    std::string_view linia = oderwij(tekst, "\n");
    while (linia.ends_with('\r')) linia.remove_suffix(1);
    const std::size_t spacja = linia.find(' ');
    if (spacja == linia.npos) continue;
    const auto numer = liczba_z_tekstu<std::uint64_t>(linia.substr(spacja + 1));
    if (!numer) continue;
    // The end of text comes after the last one, and the decoder must know it too.
    if (*numer >= tokenow_korunda - 1) throw Blad(fmt::format("nie ma tokenu {}", *numer));

    if (*numer >= tokenizer.bajty.size()) tokenizer.bajty.resize(*numer + 1);
    std::string& bajty = tokenizer.bajty[*numer] = bajty_tokenu(linia.substr(0, spacja));
    tokenizer.tokeny.insert_or_assign(bajty, TokenKorunda(*numer));
  }
  for (int bajt = 0; bajt < 256; ++bajt)
    if (!tokenizer.tokeny.contains(std::string(1, char(bajt))))
      throw Blad(fmt::format("brak tokenu bajtu {}", bajt));
  return tokenizer;
}

// How many characters the first piece of a text has. Tokens never reach over the pieces' borders.
std::size_t dlugosc_kawalka(std::u32string_view tekst) {
  for (const std::u32string_view skrot : {U"'s", U"'t", U"'d", U"'m", U"'ll", U"'re", U"'ve"})
    if (tekst.starts_with(skrot)) return skrot.size();
  // A run of letters, of digits or of other characters, with the space before it.
  const auto rodzaj = [&](std::size_t i) { return rodzaj_znaku(tekst[i]); };
  const std::size_t od =
      tekst[0] == U' ' && tekst.size() > 1 && rodzaj(1) != RodzajZnaku::odstep ? 1 : 0;
  std::size_t ku = od + 1;
  while (ku < tekst.size() && rodzaj(ku) == rodzaj(od)) ++ku;
  // White space leaves its last character to the word after it.
  const bool odstepy = rodzaj(od) == RodzajZnaku::odstep;
  return odstepy && ku < tekst.size() && ku > 1 ? ku - 1 : ku;
}

// Joins neighbours, the most frequent pair first, until no pair is a token.
void dopisz_tokeny(const TokenizerBpe& tokenizer, std::string_view kawalek,
                   std::vector<TokenKorunda>& wynik) {
  const auto token = [&](std::size_t od, std::size_t ku) -> std::optional<TokenKorunda> {
    const auto znany = tokenizer.tokeny.find(kawalek.substr(od, ku - od));
    if (znany == tokenizer.tokeny.end()) return std::nullopt;
    return znany->second;
  };
  if (const auto caly = token(0, kawalek.size())) return wynik.push_back(*caly);

  std::vector<std::size_t> granice(kawalek.size() + 1);
  std::iota(granice.begin(), granice.end(), 0);
  while (true) {
    std::optional<TokenKorunda> najczestszy;
    std::size_t miejsce = 0;
    for (std::size_t i = 0; i + 2 < granice.size(); ++i) {
      const auto para = token(granice[i], granice[i + 2]);
      if (!para || (najczestszy && *najczestszy <= *para)) continue;
      najczestszy = para;
      miejsce = i;
    }
    if (!najczestszy) break;
    granice.erase(granice.begin() + std::ptrdiff_t(miejsce) + 1);
  }
  for (std::size_t i = 0; i + 1 < granice.size(); ++i)
    wynik.push_back(token(granice[i], granice[i + 1]).value());
}

bool zaczyna_slowo(const TokenizerBpe& tokenizer, const CzescTekstu& czesc) {
  constexpr std::u32string_view interpunkcja = U"!\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~";
  if (czesc.tokeny.front() >= tokenizer.koniec() || czesc.tekst.starts_with(' ')) return true;
  return interpunkcja.find(bez_odstepow(znaki(czesc.tekst))) != interpunkcja.npos;
}

}  // namespace

TokenizerBpe wczytaj_tiktoken(const std::filesystem::path& plik) {
  return o_pliku(plik, [&] { return z_tekstu(caly_plik(plik)); });
}

std::vector<TokenKorunda> koduj_tekst(const TokenizerBpe& tokenizer, std::string_view tekst) {
  const std::u32string calosc = znaki(tekst);
  std::vector<TokenKorunda> wynik;
  for (std::u32string_view reszta = calosc; !reszta.empty();) {
    const std::size_t dlugosc = dlugosc_kawalka(reszta);
    dopisz_tokeny(tokenizer, utf8(reszta.substr(0, dlugosc)), wynik);
    reszta.remove_prefix(dlugosc);
  }
  return wynik;
}

std::string dekoduj_tokeny(const TokenizerBpe& tokenizer, std::span<const TokenKorunda> tokeny) {
  std::string bajty;
  for (const TokenKorunda token : tokeny)
    if (token < tokenizer.koniec()) bajty += tokenizer.bajty[token];
  return stratnie_utf8(bajty);
}

std::vector<CzescTekstu> podziel_na_znaki(const TokenizerBpe& tokenizer,
                                          std::span<const TokenKorunda> tokeny) {
  const std::u32string calosc = znaki(dekoduj_tokeny(tokenizer, tokeny));
  std::vector<CzescTekstu> czesci;
  std::size_t znakow = 0;  // in the parts so far
  CzescTekstu czesc;
  for (const TokenKorunda token : tokeny) {
    czesc.tokeny.push_back(token);
    czesc.tekst = dekoduj_tokeny(tokenizer, czesc.tokeny);
    const std::u32string tekst = znaki(czesc.tekst);
    // A character cut in half reads as an unreadable one, unless it is one in the whole text too.
    const std::size_t przeciety = tekst.find(nieczytelny);
    if (przeciety != tekst.npos &&
        (znakow + przeciety >= calosc.size() || calosc[znakow + przeciety] != nieczytelny))
      continue;
    znakow += tekst.size();
    czesci.push_back(std::exchange(czesc, {}));
  }
  return czesci;
}

std::vector<CzescTekstu> podziel_na_slowa(const TokenizerBpe& tokenizer,
                                          std::span<const TokenKorunda> tokeny) {
  std::vector<CzescTekstu> slowa;
  for (CzescTekstu& czesc : podziel_na_znaki(tokenizer, tokeny)) {
    if (slowa.empty() || zaczyna_slowo(tokenizer, czesc)) {
      slowa.push_back(std::move(czesc));
    } else {
      slowa.back().tekst += czesc.tekst;
      slowa.back().tokeny.insert(slowa.back().tokeny.end(), czesc.tokeny.begin(),
                                 czesc.tokeny.end());
    }
  }
  return slowa;
}

}  // namespace muravel
