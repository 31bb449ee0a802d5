/*
 * Times two steps on noise files: working out acoustic features from 16 kHz sound, next to a
 * Python script, and resampling 48 kHz to 16 kHz, next to sox and ffmpeg. The in-process runs open
 * their reader once, before timing, and use it again in each pass. The commands get files made
 * with the same arguments.
 */
#include "features/cechy.h"

#include "features/probkowanie.h"
#include "foldery.h"
#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

void BM_cechy(benchmark::State& stan) {
  CzytnikWav czytnik(plik_szumu(1, 16000, FormatProbek::calkowite16));
  for (auto _ : stan) {
    const Kanaly dzwiek = czytnik.czytaj(0, czytnik.ramek());
    // A hop of 160 samples is 10 ms at 16 kHz.
    CechyAkustyczne cechy({.hop = 160, .probki = dzwiek[0]}, WysokoscGlosu::wzgledna);
    // All rows are asked for, from 0 to their count, so that work done only on reading is timed
    // too.
    benchmark::DoNotOptimize(cechy.wiersze().czytaj(0, cechy.wiersze().wierszy));
  }
}
void BM_cechy_numpy(benchmark::State& stan) {
  mierz_polecenie(stan, "/usr/bin/python3 " + (odniesienia / "macierz_cech.py").string() + " " +
                            plik_szumu(1, 16000, FormatProbek::calkowite16) + " >/dev/null");
}
BENCHMARK(BM_cechy)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_cechy_numpy)->UseRealTime()->Unit(benchmark::kMillisecond);

void BM_do_16k(benchmark::State& stan) {
  CzytnikWav czytnik(plik_szumu(1, 48000));
  for (auto _ : stan) benchmark::DoNotOptimize(do_16k(czytnik));
}
void BM_do_16k_sox(benchmark::State& stan) {
  // /dev/null has no extension to tell sox the format, so -t f32 has to name it.
  mierz_polecenie(stan, "sox " + plik_szumu(1, 48000) + " -t f32 -r 16000 /dev/null");
}
void BM_do_16k_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, "ffmpeg -v error -i " + plik_szumu(1, 48000) + " -ar 16000 -f null -");
}
BENCHMARK(BM_do_16k)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_do_16k_sox)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_do_16k_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
