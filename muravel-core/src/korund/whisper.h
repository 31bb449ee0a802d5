// The Whisper-style recogniser: an encoder that hears windows of 30 seconds, a decoder that writes
// down what it heard token by token, and a CTC head that tells when each letter was heard.
// Failures of its runs begin with "whisper: ".
#pragma once
#include <span>
#include <string>
#include <vector>

#include "korund/tokenizer.h"
#include "model/foldery.h"
#include "model/sesja.h"

namespace muravel {

struct ModelWhispera {
  Sesja enkoder;
  Sesja krzyzowe;  // turns the encoder's states into what the decoder looks at
  Sesja dekoder;
  Sesja ctc;
};

bool whisper_dostepny(const FolderyWhispera& foldery);

// MURAVEL_WHISPER_SKLADAJ and MURAVEL_WHISPER_PREPACK, when "0", switch off rewriting of the graph
// and repacking of the weights; MURAVEL_WHISPER_ARENA, unless "0", switches the arena on.
ModelWhispera wczytaj_whisper(const FolderyWhispera& foldery, Urzadzenie urzadzenie);

// The encoder's states of one window: 1500 frames of 20 ms.
inline constexpr std::size_t ramek_okna = 1500, szerokosc_stanu = 1280;
inline constexpr std::size_t stanow_okna = ramek_okna * szerokosc_stanu;

// `mel` holds whole windows, one after another; so do the states.
std::vector<float> uruchom_enkoder(const ModelWhispera& model, std::span<const float> mel);

// What the decoder looks at, made once for all its runs over the same windows.
struct KrzyzoweKV {
  WyjsciaModelu wartosci;
  std::size_t okien;
};
KrzyzoweKV krzyzowe_kv(const ModelWhispera& model, std::span<const float> stany);

// Log-probabilities of the CTC classes in the first frames of one window, frame after frame.
std::vector<float> glowica_ctc(const ModelWhispera& model, std::span<const float> stany,
                               std::size_t ramek);

// The decoder's logits after these first tokens, of the first window.
std::vector<float> logity_prefiksu(const ModelWhispera& model, const KrzyzoweKV& kv,
                                   std::span<const TokenKorunda> prefiks);

struct ZapisOkna {
  std::vector<TokenKorunda> tokeny;
  std::vector<double> pewnosci;  // of each token
};

struct RegulyZapisu {
  std::span<const TokenKorunda> poczatek;  // what every transcript begins with
  std::span<const float> tlumienie;        // added to the logits
  TokenKorunda koniec, spacja;
  bool cos_napisz = false;  // the first token may be neither the end nor a space
  std::size_t najwiecej = 224;
};

// Writes down all the windows side by side, always with the likeliest token.
std::vector<ZapisOkna> dekoduj_zachlannie(const ModelWhispera& model, const KrzyzoweKV& kv,
                                          const RegulyZapisu& reguly);

// What the decoder makes of a transcript that is given to it.
struct PrzebiegMozgu {
  std::vector<float> mozg;  // 1280 values for each token
  std::vector<float> logp;  // of the tokens from `od_tokenu` on, each after those before it
};
// `od_tokenu` is at least 1: the first token has none before it.
PrzebiegMozgu przebieg_mozgu(const ModelWhispera& model, const KrzyzoweKV& kv,
                             std::span<const TokenKorunda> tokeny, std::size_t od_tokenu);

// Recognises half a minute of nothing in particular, always with the same effort.
void przebieg_probny(const ModelWhispera& model);

// How long the models have worked since the program started, and how often they were called.
std::string raport_czasu();

}  // namespace muravel
