// Other programs: they make the recordings, and are measured in the same run as what a user would
// otherwise take.
#pragma once
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <stdexcept>
#include <string>

namespace muravel {

inline void wykonaj(const std::string& polecenie) {
  if (std::system(polecenie.c_str()) != 0) throw std::runtime_error(polecenie);
}

inline void mierz_polecenie(benchmark::State& stan, const std::string& polecenie) {
  for (auto _ : stan) {
    if (std::system(polecenie.c_str()) != 0) return stan.SkipWithError("it failed");
  }
}

}  // namespace muravel
