// The Parakeet-style recogniser, a token-and-duration transducer: 16 kHz mono sound becomes timed
// words, or the encoder's states.
#pragma once
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "model/sesja.h"
#include "wspolne/rekordy.h"

namespace muravel {

struct ModelParakeeta {
  std::vector<std::string> slownik;  // pieces of words; a piece's position is its token
  std::size_t pusty;                 // the token for "nothing said"
  Sesja dekoder, cechy, enkoder;
};

// The decoder always runs on the processor.
ModelParakeeta wczytaj_parakeet(const std::filesystem::path& folder, Urzadzenie urzadzenie);

// Frames of 80 ms, each with its state.
struct StanyEnkodera {
  static constexpr std::size_t szerokosc = 1024;
  std::vector<float> wartosci;  // frame after frame

  std::size_t ramek() const { return wartosci.size() / szerokosc; }
  std::span<const float> ramka(std::size_t i) const {
    return std::span(wartosci).subspan(i * szerokosc, szerokosc);
  }
};

// One span, which the encoder hears whole: keep it to a few minutes.
StanyEnkodera koduj_parakeet(const ModelParakeeta& model, std::span<const float> probki);

struct TokenParakeeta {
  std::string_view tekst;  // belongs to the model's vocabulary
  double start, koniec;    // seconds
  double pewnosc;
};

// Recordings of any length.
std::vector<TokenParakeeta> dekoduj_transducer(const ModelParakeeta& model,
                                               std::span<const float> probki);
std::vector<Word> slowa_parakeeta(std::span<const TokenParakeeta> tokeny);
std::vector<Word> transkrybuj_parakeet(const ModelParakeeta& model, std::span<const float> probki);
StanyEnkodera stany_enkodera_parakeet(const ModelParakeeta& model, std::span<const float> probki);

}  // namespace muravel
