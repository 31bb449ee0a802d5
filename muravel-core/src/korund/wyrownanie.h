// When words were said: the CTC head hears letters but no words, the decoder writes words but
// doesn't know when. Here the letters of the words are laid over what was heard.
#pragma once
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "korund/okna.h"
#include "korund/pakiet.h"
#include "support/liczenie.h"

namespace muravel {

// What the CTC head heard: the log-probability of every letter, event and the blank (label 0).
struct SluchCtc {
  static constexpr double krok = 0.02;  // seconds

  double start = 0;     // of the first frame, in the recording
  Macierz<float> logp;  // a row for each frame, a column for each label

  double koniec() const { return start + double(logp.wierszy) * krok; }
};

// Frames in which a letter was heard rather than an event or nothing.
std::vector<bool> ramki_mowy(const AlfabetKorunda& alfabet, const SluchCtc& ctc);

// The letters of a word as the CTC head knows them; numbers have none.
std::vector<std::size_t> etykiety_slowa(const PakietKorunda& pakiet, std::string_view tekst);

struct RamkiEtykiety {
  std::size_t pierwsza, ostatnia;

  friend bool operator==(const RamkiEtykiety&, const RamkiEtykiety&) = default;
};

// The likeliest frames for these labels in their order; nothing when they don't fit.
std::optional<std::vector<RamkiEtykiety>> wyrownanie_ctc(const Macierz<float>& logp,
                                                         std::span<const std::size_t> etykiety);

// Gives the words of this stretch their times. Words without letters share the room between their
// neighbours.
void wyrownaj_slowa(const PakietKorunda& pakiet, std::span<SlowoToru> slowa, const SluchCtc& ctc);

// Marks the words that were neither heard as letters nor said aloud. `prog` is the recording's.
void oznacz_podejrzane(const PakietKorunda& pakiet, std::span<SlowoToru> slowa, const SluchCtc& ctc,
                       std::span<const float> probki, double prog);

// Where speech was heard that none of the words covers.
std::vector<Odcinek> znajdz_luki(const AlfabetKorunda& alfabet, std::span<const SlowoToru> slowa,
                                 const SluchCtc& ctc);

}  // namespace muravel
