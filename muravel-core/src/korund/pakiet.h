// The Korund package: what its recogniser must know beside its models.
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "korund/mozg.h"
#include "korund/transkrypcja.h"

namespace muravel {

using TokenKorunda = std::uint32_t;

struct TokenyKorunda {
  static constexpr std::size_t wszystkich = 51866;

  std::map<std::string, std::vector<TokenKorunda>> pocz;  // by language: how a transcript begins
  TokenKorunda spacja;
  std::vector<float> tlumienie;  // added to the decoder's logits: 0, or minus infinity
};

// The letters that the CTC head hears, as labels from 1; 0 is the blank.
struct AlfabetKorunda {
  std::map<char32_t, std::size_t> etykiety;
  std::size_t klas;                           // labels with the blank
  std::map<std::string, char32_t> zdarzenia;  // a tag as "(laugh)" is heard as one letter
  std::set<std::size_t> etykiety_zdarzen;

  std::size_t spacja() const { return etykiety.at(U' '); }
};

struct PakietKorunda {
  MozgKorunda mozg;
  TokenyKorunda tokeny;
  AlfabetKorunda alfabet;
  UstawieniaToru ustawienia;
};

PakietKorunda wczytaj_pakiet_korunda(const std::filesystem::path& folder);

// Never fails: what the file doesn't say rightly keeps its default.
UstawieniaToru wczytaj_tor(const std::filesystem::path& plik);

}  // namespace muravel
