// What a user would otherwise take: another program, measured in the same run.
#pragma once
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>

namespace muravel {

inline void mierz_polecenie(benchmark::State& stan, const std::string& polecenie) {
  for (auto _ : stan) {
    if (std::system(polecenie.c_str()) != 0) return stan.SkipWithError("it failed");
  }
}

}  // namespace muravel
