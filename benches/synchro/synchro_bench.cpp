/*
 * Times the steps that line recordings up: finding the offset between two of them, placing many
 * clips beside a long one, and rewriting a file onto the reference's time axis, which sox does as
 * well for comparison. The inputs are generated before the loops from one signal and altered
 * copies of it. The first two benchmarks also check their result and stop with an error when
 * nothing was found or a clip stayed unplaced.
 */
#include "muravel-core/synchro/rozmowa.h"
#include "polecenie.h"
#include "synchro/przelicznik_osi.h"
#include "synchro/przesuniecie.h"
#include "synchro/ulozenie.h"
#include "szum.h"

namespace muravel {
namespace {

// Two recordings of ten minutes, from their samples to the offset.
void BM_przesuniecie(benchmark::State& stan) {
  const std::vector<float> a = rozmowa(600), b = inny_mikrofon(a, 12, 590);
  for (auto _ : stan) {
    // The envelopes are computed inside the loop on purpose: they are part of the way from samples
    // to offset. BM_ulozenie prepares its own beforehand and times the placing alone.
    if (!szukaj_przesuniecia(koperta_atakow(a), koperta_atakow(b)).ok())
      return stan.SkipWithError("not found");
  }
}
BENCHMARK(BM_przesuniecie)->UseRealTime()->Unit(benchmark::kMillisecond);

// Thirty short clips beside a recorder that ran for half an hour.
void BM_ulozenie(benchmark::State& stan) {
  const std::vector<float> rejestrator = rozmowa(1800);
  std::vector<NagranieDoUlozenia> nagrania{{"rejestrator", koperta_atakow(rejestrator), true}};
  // Clips start 58.3 s apart and span 22 s; the last runs from 1710.7 to 1732.7 s, still within
  // the recorder's 1800 s.
  for (int i = 0; i < 30; ++i)
    nagrania.push_back({std::to_string(i),
                        koperta_atakow(inny_mikrofon(rejestrator, 20 + i * 58.3, 42 + i * 58.3))});
  for (auto _ : stan)
    if (!uloz_nagrania(nagrania, 0.002, [](double) {}).nieulozone.empty())
      return stan.SkipWithError("not all placed");
}
BENCHMARK(BM_ulozenie)->UseRealTime()->Unit(benchmark::kMillisecond);

// Ten minutes of stereo whose clock is a little slow.
void BM_na_osi(benchmark::State& stan) {
  const KatalogProbny katalog;
  for (auto _ : stan) {
    // Reference time is off + s * own time, so the 600 s of noise would end at 1 + 600.06 = 601.06
    // s; the length given last stops the output at 600 s.
    NaOsi na_osi(std::make_unique<CzytnikWav>(plik_szumu(2, 48000)), {.off = 1, .s = 1.0001}, 48000,
                 600 * 48000);
    zapisz_wav(na_osi, FormatProbek::zmiennoprzecinkowe32, katalog / "os.wav");
  }
}
void BM_na_osi_sox(benchmark::State& stan) {
  const KatalogProbny katalog;
  // The same change in sox's terms: speed 0.9999 stretches the sound by about 1.0001, pad puts a
  // second of silence in front, and trim cuts at 600 s. -D turns dithering off.
  mierz_polecenie(stan, "sox -D " + plik_szumu(2, 48000) + " " + (katalog / "os.wav").string() +
                            " speed 0.9999 pad 1 trim 0 600");
}
BENCHMARK(BM_na_osi)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_na_osi_sox)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
