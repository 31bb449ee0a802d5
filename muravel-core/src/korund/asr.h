// The Korund recogniser: a recording goes in, its words come out, with all that the editing models
// want to know about them.
#pragma once
#include <optional>
#include <span>
#include <string>

#include "korund/mozg.h"
#include "korund/pakiet.h"
#include "korund/transkrypcja.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {

// The sound is mono at 16 kHz. Without a language it's found out. Nothing of the recording stays
// behind in the model.
TranskrypcjaKorunda transkrybuj_korundem(const ModelKorunda& model, std::span<const float> probki,
                                         const std::optional<std::string>& jezyk,
                                         const PostepPracy& postep);

// What is known of each 10 ms from the word that is said then: 73 columns with the dictionary "v3",
// 74 with "v4".
//   0-4   a word; cut off; a filler; a breath; a suspect one
//   then  the transcript's `klasy`, 3 or 4 columns
//   then  64 projections of the word's embedding, and the brain's verdict on it
Macierz<float> mozg_korundu(const TranskrypcjaKorunda& transkrypcja, const MozgKorunda& mozg,
                            std::size_t ramek);

}  // namespace muravel
