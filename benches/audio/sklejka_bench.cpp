/*
 * Times writing an edited recording to a 24-bit WAV file, through Sklejka and through sox with the
 * same cuts. Both sides put together their list of 300 kept pieces before timing starts.
 */
#include "audio/sklejka.h"

#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// Of every two seconds the last half goes.
constexpr std::int64_t sekunda = 48000, sekund = 600;

void BM_zapis_montazu(benchmark::State& stan) {
  const KatalogProbny katalog;
  CzytnikWav zrodlo(plik_szumu(2, sekunda));
  std::vector<Seg> montaz;
  // Bounds are in samples: s = 2 keeps 96000 to 168000, which is 1.5 s.
  for (std::int64_t s = 0; s < sekund; s += 2)
    montaz.push_back({s * sekunda, s * sekunda + 3 * sekunda / 2});
  for (auto _ : stan) {
    Sklejka sklejka(zrodlo, montaz);
    zapisz_wav(sklejka, FormatProbek::calkowite24, katalog / "montaz.wav");
  }
}
void BM_zapis_montazu_sox(benchmark::State& stan) {
  const KatalogProbny katalog;
  std::string ciecia;
  // In sox's trim, = counts a position from the start of the input, so s = 2 gives " =2 =3.5", the
  // same piece as above.
  for (std::int64_t s = 0; s < sekund; s += 2) ciecia += fmt::format(" ={} ={}.5", s, s + 1);
  mierz_polecenie(stan, fmt::format("sox -D {} -b 24 {} trim{}", plik_szumu(2, sekunda),
                                    (katalog / "montaz.wav").string(), ciecia));
}
BENCHMARK(BM_zapis_montazu)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_zapis_montazu_sox)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
