/*
 * Times turning a compressed recording into a WAV work file, in-process and through ffmpeg. Both
 * sides take the same m4a file, encoded on first use and before the timed loop.
 */
#include "audio/wav_roboczy.h"

#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// What an import begins with: ten minutes of AAC become a work file.
std::string nagranie_aac() {
  // Static, so that every call gets the same path and the check below finds the file made earlier.
  static const KatalogProbny katalog;
  const std::string plik = katalog / "nagranie.m4a";
  if (!std::filesystem::exists(plik))
    wykonaj(fmt::format("ffmpeg -v error -i {} {}", plik_szumu(2, 48000), plik));
  return plik;
}

void BM_wav_roboczy(benchmark::State& stan) {
  const KatalogProbny katalog;
  const std::string nagranie = nagranie_aac();
  for (auto _ : stan) zapisz_dzwiek_jako_wav(nagranie, katalog / "roboczy.wav", {});
}
void BM_wav_roboczy_ffmpeg(benchmark::State& stan) {
  const KatalogProbny katalog;
  // With -y ffmpeg overwrites the file that the pass before left; without it the second run would
  // refuse to write.
  mierz_polecenie(stan, fmt::format("ffmpeg -v error -y -i {} -c:a pcm_f32le {}", nagranie_aac(),
                                    (katalog / "roboczy.wav").string()));
}
BENCHMARK(BM_wav_roboczy)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_wav_roboczy_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
