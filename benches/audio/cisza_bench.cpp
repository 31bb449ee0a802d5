/*
 * Times the search for silences in a noise file, in-process and with ffmpeg's silencedetect. The
 * in-process run feeds the first channel block by block, in order, to a detector made anew for
 * each pass, then asks it for the silences. The reader is opened once, outside the timing.
 */
#include "audio/cisza.h"

#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// Noise throughout: every frame is judged a second time, in the speech band.
void BM_cisza(benchmark::State& stan) {
  CzytnikWav czytnik(plik_szumu(1, 48000));
  for (auto _ : stan) {
    PomiarCiszy pomiar(48000);
    // The last block is cut to the frames that are left, so no read goes past the end.
    for (std::int64_t od = 0; od < czytnik.ramek(); od += ramek_na_raz)
      pomiar.dodaj(czytnik.czytaj(od, std::min(ramek_na_raz, czytnik.ramek() - od))[0]);
    benchmark::DoNotOptimize(pomiar.cisze());
  }
}
void BM_cisza_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, "ffmpeg -v error -i " + plik_szumu(1, 48000) +
                            " -af highpass=300,lowpass=3400,silencedetect=-35dB:0.15 -f null -");
}
BENCHMARK(BM_cisza)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_cisza_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
