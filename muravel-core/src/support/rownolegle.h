// Heavy pure computation over all processors.
#pragma once
#include <cstddef>
#include <functional>

namespace muravel {

// Calls krok(0) … krok(ile - 1), each once, in any order and from several threads, and returns when
// all are done. The first exception stops what hasn't begun and is thrown on. Results stay
// independent of the number of processors when each step writes only what is its own.
void rownolegle(std::size_t ile, const std::function<void(std::size_t)>& krok);

// The same in pieces: krok(first, count) covers 0 … ile - 1, `kawalek` at a time.
void kawalkami(std::size_t ile, std::size_t kawalek,
               const std::function<void(std::size_t pierwszy, std::size_t ile)>& krok);

}  // namespace muravel
