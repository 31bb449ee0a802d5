/*
 * Times working out waveform peaks from a noise file, next to sox's stats and ffmpeg's
 * showwavespic on the same file. The in-process call is given only a path, so opening and reading
 * the file count in its time.
 */
#include "audio/szczyty.h"

#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

void BM_szczyty(benchmark::State& stan) {
  const std::string wav = plik_szumu(2, 48000);
  for (auto _ : stan) benchmark::DoNotOptimize(policz_szczyty(wav, 200));
}
void BM_szczyty_sox(benchmark::State& stan) {
  // sox prints its statistics to standard error, so that is the stream to silence.
  mierz_polecenie(stan, "sox " + plik_szumu(2, 48000) + " -n stats 2>/dev/null");
}
void BM_szczyty_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, "ffmpeg -v error -y -i " + plik_szumu(2, 48000) +
                            " -lavfi 'showwavespic=s=4000x200[v]' -map '[v]' -f null -");
}
BENCHMARK(BM_szczyty)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_szczyty_sox)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_szczyty_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
