// Texts as the Whisper-style decoder writes them: a token is a frequent piece of a word, or a byte.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace muravel {

using TokenKorunda = std::uint32_t;

inline constexpr std::size_t tokenow_korunda = 51866;  // the decoder knows no others

struct TokenizerBpe {
  std::vector<std::string> bajty;  // of each token; frequent pieces come first
  std::map<std::string, TokenKorunda, std::less<>> tokeny;

  // "End of text". It and the tokens after it stand for no text.
  TokenKorunda koniec() const { return TokenKorunda(bajty.size()); }
};

// Failures name the file.
TokenizerBpe wczytaj_tiktoken(const std::filesystem::path& plik);

std::vector<TokenKorunda> koduj_tekst(const TokenizerBpe& tokenizer, std::string_view tekst);
std::string dekoduj_tokeny(const TokenizerBpe& tokenizer, std::span<const TokenKorunda> tokeny);

struct CzescTekstu {
  std::string tekst;
  std::vector<TokenKorunda> tokeny;

  friend bool operator==(const CzescTekstu&, const CzescTekstu&) = default;
};

// The smallest parts that are whole characters: one may take several tokens.
std::vector<CzescTekstu> podziel_na_znaki(const TokenizerBpe& tokenizer,
                                          std::span<const TokenKorunda> tokeny);
// Words with the space before them; punctuation stands alone.
std::vector<CzescTekstu> podziel_na_slowa(const TokenizerBpe& tokenizer,
                                          std::span<const TokenKorunda> tokeny);

}  // namespace muravel
