// The words that a decoder's tokens spell. They have no times yet.
#pragma once
#include <span>
#include <vector>

#include "korund/transkrypcja.h"
#include "korund/whisper.h"

namespace muravel {

// Punctuation joins the word that it stands at.
std::vector<SlowoToru> slowa_z_tokenow(const TokenizerBpe& tokenizer, const ZapisOkna& zapis);

// A dash of its own means that the word before it was cut off: "dobrze." "–" become "dobrze-".
std::vector<SlowoToru> scal_myslniki(std::vector<SlowoToru> slowa);

// Whether the decoder got caught in a loop: the same word six times in a row, or the same two to
// six words four times.
bool wykryj_petle(std::span<const SlowoToru> slowa);

// Event tags that follow one another at once become one.
std::vector<SlowoToru> scal_dublowane_zdarzenia(std::vector<SlowoToru> slowa);

}  // namespace muravel
