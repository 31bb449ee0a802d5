/*
 * Measures how long the player takes to render an edit at normal tempo and at 1.5, and times
 * ffmpeg and sox changing the tempo of the same noise file. Both player benchmarks go through
 * odtworz, which builds the edit once, then opens a fresh player per pass and pulls output until
 * koniec() reports the end.
 */
#include "odsluch/odtwarzacz.h"

#include "audio/wav.h"
#include "media/sciezki_nagrania.h"
#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// Samples in a second, then seconds of noise in the file. The last segment runs from 598 s to
// 599.5 s, so it still ends inside the recording.
constexpr std::int64_t sekunda = 48000, sekund = 600;

// Ten minutes of an edit, as fast as they can be rendered for the device.
void odtworz(benchmark::State& stan, std::optional<double> tempo) {
  std::vector<Seg> montaz;
  // Keeps 1.5 s out of every 2 s: 300 segments, 450 s in all, with a jump in the source after each
  // but the last.
  for (std::int64_t s = 0; s < sekund; s += 2)
    montaz.push_back({s * sekunda, s * sekunda + 3 * sekunda / 2});
  for (auto _ : stan) {
    Odtwarzacz odtwarzacz({.zrodlo = std::make_unique<CzytnikWav>(plik_szumu(2, sekunda))}, montaz);
    odtwarzacz.nowe_wyjscie({static_cast<std::uint32_t>(stan.range(0)), 2});
    odtwarzacz.zmien_tempo(tempo);
    odtwarzacz.zacznij(0);
    while (!odtwarzacz.koniec()) benchmark::DoNotOptimize(odtwarzacz.dalej());
  }
}
void BM_odtwarzanie(benchmark::State& stan) { odtworz(stan, {}); }
void BM_odtwarzanie_szybciej(benchmark::State& stan) { odtworz(stan, 1.5); }
BENCHMARK(BM_odtwarzanie)->Arg(48000)->Arg(44100)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_odtwarzanie_szybciej)->Arg(48000)->UseRealTime()->Unit(benchmark::kMillisecond);

// The same length through the tempo filters of other tools.
void BM_tempo_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, fmt::format("ffmpeg -v error -i {} -t 450 -af atempo=1.5 -f null -",
                                    plik_szumu(2, sekunda)));
}
void BM_tempo_sox(benchmark::State& stan) {
  // Trimming comes before the tempo, so 450 s enter the filter and 300 s leave it.
  mierz_polecenie(stan, fmt::format("sox {} -n trim 0 450 tempo 1.5", plik_szumu(2, sekunda)));
}
BENCHMARK(BM_tempo_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_tempo_sox)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
