// The Korund recogniser, loaded: its models, and the package that says how to use them.
#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "korund/mel.h"
#include "korund/mozg.h"
#include "korund/tokenizer.h"
#include "korund/transkrypcja.h"
#include "korund/whisper.h"

namespace muravel {

struct TokenyKorunda {
  std::map<std::string, std::vector<TokenKorunda>> pocz;  // by language: how a transcript begins
  TokenKorunda spacja;
  std::vector<float> tlumienie;  // added to the decoder's logits: 0, or minus infinity

  // An unknown language counts as English.
  const std::vector<TokenKorunda>& poczatek(const std::string& jezyk) const;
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
  TokenizerBpe tokenizer;
  std::vector<Pasmo> filtry;
  TokenyKorunda tokeny;
  AlfabetKorunda alfabet;
  UstawieniaToru ustawienia;
};

PakietKorunda wczytaj_pakiet_korunda(const std::filesystem::path& folder);

struct ModelKorunda {
  ModelWhispera whisper;
  PakietKorunda pakiet;
};

ModelKorunda wczytaj_korunda(const std::filesystem::path& folder_pakietu,
                             const FolderyWhispera& foldery, Urzadzenie urzadzenie);

// Never fails: what the file doesn't say rightly keeps its default.
UstawieniaToru wczytaj_tor(const std::filesystem::path& plik);

}  // namespace muravel
