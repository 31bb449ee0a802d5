// The Korund decoder: from a recording to its words, each with its time.
#pragma once
#include <string>
#include <vector>

#include "korund/nagranie.h"
#include "support/rownolegle.h"

namespace muravel {

// "pl" or "en", by the window with the most speech at the beginning of the recording.
std::string wykryj_jezyk(NagranieKorunda& nagranie);

// The words by start. `jezyk` decides how the decoder begins.
std::vector<SlowoToru> dekoduj_tor(NagranieKorunda& nagranie, const std::string& jezyk,
                                   const PostepPracy& postep);

}  // namespace muravel
