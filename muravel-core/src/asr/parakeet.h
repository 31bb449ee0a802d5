// The Parakeet-style recogniser, a token-and-duration transducer: 16 kHz mono sound becomes timed
// words, or the encoder's states.
#pragma once
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "model/sesja.h"
#include "project/manifest.h"
#include "support/liczenie.h"
#include "wspolne/rekordy.h"

namespace muravel {

struct ModelParakeeta {
  std::vector<std::string> slownik;  // pieces of words; a piece's position is its token
  std::size_t pusty;                 // the token for "nothing said"
  Sesja dekoder, cechy, enkoder;
  std::size_t fragmentow_naraz;  // of a long recording
};

bool parakeet_dostepny(const std::filesystem::path& folder);
// The user's recogniser, or while it lacks a file the small one that the program brings.
std::filesystem::path folder_parakeeta(const FolderyModeli& foldery);

// The decoder always runs on the processor.
ModelParakeeta wczytaj_parakeet(const std::filesystem::path& folder, Urzadzenie urzadzenie);

// The encoder's states, a row of 1024 values for every 80 ms of one span. It hears the span whole:
// keep that to a few minutes.
Macierz<float> koduj_parakeet(const ModelParakeeta& model, std::span<const float> probki);

struct TokenParakeeta {
  std::string_view tekst;  // belongs to the model's vocabulary
  double start, koniec;    // seconds
  double pewnosc;
};

// Recordings of any length; `postep` is told the share done.
std::vector<TokenParakeeta> dekoduj_transducer(const ModelParakeeta& model,
                                               std::span<const float> probki,
                                               const std::function<void(double)>& postep = {});
std::vector<Word> slowa_parakeeta(std::span<const TokenParakeeta> tokeny);
std::vector<Word> transkrybuj_parakeet(const ModelParakeeta& model, std::span<const float> probki,
                                       const std::function<void(double)>& postep = {});
// As `koduj_parakeet`, for a recording of any length.
Macierz<float> stany_enkodera_parakeet(const ModelParakeeta& model, std::span<const float> probki,
                                       const std::function<void(double)>& postep = {});

}  // namespace muravel
