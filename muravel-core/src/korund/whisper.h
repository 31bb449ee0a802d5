// The Whisper-style recogniser: an encoder that hears 30 seconds at a time, and a decoder that
// writes down what it heard, token by token.
#pragma once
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

// Recognises half a minute of nothing in particular, always with the same effort.
void przebieg_probny(const ModelWhispera& model);

}  // namespace muravel
