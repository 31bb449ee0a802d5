// Recognised words become utterances, and utterances that try the same sentence again become
// groups of takes.
#pragma once
#include <span>
#include <string_view>

#include "project/rekordy.h"

namespace muravel {

// Words between two silences; both lists in time order.
std::vector<Utterance> wypowiedzi_ze_slow(std::span<const Word> slowa,
                                          std::span<const Silence> cisze);

// Every utterance's index stands in exactly one group. The attempts of a group are in time order,
// and so are the groups by their first attempts.
std::vector<std::vector<std::uint64_t>> grupy_ujec(std::span<const Utterance> wypowiedzi);

// How alike two texts are, from 0 to 1: twice what their matching blocks hold, over both lengths.
double podobienstwo_sekwencji(std::string_view a, std::string_view b);

}  // namespace muravel
