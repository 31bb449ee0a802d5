// The middle of an analysis with a Korund model, from the sound to the segments. Sentences, words
// and frames are judged by models of their own, each of which knows what the ones before it said.
#pragma once
#include "pipeline/analiza.h"

namespace muravel {

// The sound is mono at 16 kHz. Fills in everything of the result that depends on words.
void potnij_korundem(PotokAnalizy& potok, const OpisModelu& opis,
                     const UstawieniaAnalizy& ustawienia, std::vector<float> probki,
                     const PostepAnalizy& postep, AnalysisResult& wynik);

// Without events and breaths.
std::vector<Word> slowa_korundu(std::span<const SlowoToru> slowa);

}  // namespace muravel
