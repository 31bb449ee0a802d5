#include "audio/cisza.h"

#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// Noise throughout: every frame is judged a second time, in the speech band.
void BM_cisza(benchmark::State& stan) {
  CzytnikWav czytnik(plik_szumu(1, 48000));
  for (auto _ : stan)
    benchmark::DoNotOptimize(wykryj_cisze(czytnik.czytaj(0, czytnik.ramek())[0], 48000));
}
void BM_cisza_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, "ffmpeg -v error -i " + plik_szumu(1, 48000) +
                            " -af highpass=300,lowpass=3400,silencedetect=-35dB:0.15 -f null -");
}
BENCHMARK(BM_cisza)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_cisza_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
