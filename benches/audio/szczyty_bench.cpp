#include "audio/szczyty.h"

#include "audio/wav.h"
#include "katalog_probny.h"
#include "polecenie.h"

namespace muravel {
namespace {

// Ten minutes of stereo, made once for all that follows.
const std::string& nagranie() {
  static const KatalogProbny katalog;
  static const std::string wav = [] {
    std::vector<float> szum(48000 * 600);
    std::uint32_t stan = 1;
    for (float& probka : szum) {
      stan = stan * 1664525 + 1013904223;
      probka = static_cast<float>(stan) * 0x1p-32F - 0.5F;
    }
    const std::filesystem::path plik = katalog / "nagranie.wav";
    zapisz_wav(Dzwiek{{szum, szum}, 48000}, FormatProbek::zmiennoprzecinkowe32, plik);
    return plik.string();
  }();
  return wav;
}

void BM_szczyty(benchmark::State& stan) {
  const std::string& wav = nagranie();
  for (auto _ : stan) benchmark::DoNotOptimize(policz_szczyty(wav, 200));
}
void BM_szczyty_sox(benchmark::State& stan) {
  mierz_polecenie(stan, "sox " + nagranie() + " -n stats 2>/dev/null");
}
void BM_szczyty_ffmpeg(benchmark::State& stan) {
  mierz_polecenie(stan, "ffmpeg -v error -y -i " + nagranie() +
                            " -lavfi 'showwavespic=s=4000x200[v]' -map '[v]' -f null -");
}
BENCHMARK(BM_szczyty)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_szczyty_sox)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_szczyty_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
