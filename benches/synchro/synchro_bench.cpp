#include "muravel-core/synchro/rozmowa.h"
#include "polecenie.h"
#include "synchro/przelicznik_osi.h"
#include "synchro/przesuniecie.h"
#include "szum.h"

namespace muravel {
namespace {

// Two recordings of ten minutes, from their samples to the offset.
void BM_przesuniecie(benchmark::State& stan) {
  const std::vector<float> a = rozmowa(600), b = inny_mikrofon(a, 12, 590);
  for (auto _ : stan) {
    if (!szukaj_przesuniecia(koperta_atakow(a), koperta_atakow(b)).ok())
      return stan.SkipWithError("not found");
  }
}
BENCHMARK(BM_przesuniecie)->UseRealTime()->Unit(benchmark::kMillisecond);

// Ten minutes of stereo whose clock is a little slow.
void BM_na_osi(benchmark::State& stan) {
  const KatalogProbny katalog;
  for (auto _ : stan) {
    NaOsi na_osi(std::make_unique<CzytnikWav>(plik_szumu(2, 48000)), {.off = 1, .s = 1.0001}, 48000,
                 600 * 48000);
    zapisz_wav(na_osi, FormatProbek::zmiennoprzecinkowe32, katalog / "os.wav");
  }
}
void BM_na_osi_sox(benchmark::State& stan) {
  const KatalogProbny katalog;
  mierz_polecenie(stan, "sox -D " + plik_szumu(2, 48000) + " " + (katalog / "os.wav").string() +
                            " speed 0.9999 pad 1 trim 0 600");
}
BENCHMARK(BM_na_osi)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_na_osi_sox)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
