// Heavy pure computation over all processors.
#pragma once
#include <cstddef>
#include <functional>

#include "platforma/procesory.h"

namespace muravel {

// The share that is done, above 0 and below 1. Work that takes a moment tells nothing.
using PostepPracy = std::function<void(double)>;

// What a part of the work tells: it begins when the share `od` of the whole is done, and ends at
// `ku`.
PostepPracy czesc_postepu(PostepPracy calosc, double od, double ku);

// Calls krok(0) … krok(ile - 1), each once, in any order and from several threads, and returns when
// all are done. The first exception stops what hasn't begun and is thrown on. Results stay
// independent of the number of processors when each step writes only what is its own. `postep` is
// called by the caller's thread alone. Steps that take much memory shouldn't all be done `naraz`.
void rownolegle(std::size_t ile, const std::function<void(std::size_t)>& krok,
                const PostepPracy& postep = {}, std::size_t naraz = dostepne_procesory());

// The same in pieces: krok(first, count) covers 0 … ile - 1, `kawalek` at a time.
void kawalkami(std::size_t ile, std::size_t kawalek,
               const std::function<void(std::size_t pierwszy, std::size_t ile)>& krok,
               const PostepPracy& postep = {});

}  // namespace muravel
