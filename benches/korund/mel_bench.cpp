/*
 * Times the log-mel spectrogram of noise, in-process and through a numpy script that is given the
 * same filter file. Filters, samples and the output buffer are ready before timing starts, so the
 * loop holds nothing but the transform.
 */
#include "korund/mel.h"

#include "foldery.h"
#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

std::filesystem::path filtry() { return modele_probne / "korund8_pakiet/mel_filters_128.f32"; }

// Ten minutes, in windows of 30 s.
void BM_log_mel_whispera(benchmark::State& stan) {
  const std::vector<Pasmo> pasma = wczytaj_filtry_melowe(filtry());
  const std::vector<float> probki = szum(600 * 16000);
  // Room for one window: each call writes over the result of the one before.
  std::vector<float> mel(ramek_mel * pasm_whispera);
  // 9,600,000 samples in steps of 480,000 make 20 calls. Each call is handed everything from od on
  // and not just its own window.
  for (auto _ : stan)
    for (std::size_t od = 0; od < probki.size(); od += 480000)
      log_mel_whispera(std::span(probki).subspan(od), pasma, mel);
}
void BM_log_mel_whispera_numpy(benchmark::State& stan) {
  mierz_polecenie(stan, "/usr/bin/python3 " + (odniesienia / "log_mel_whispera.py").string() + " " +
                            plik_szumu(1, 16000, FormatProbek::calkowite16) + " " +
                            filtry().string() + " >/dev/null");
}
BENCHMARK(BM_log_mel_whispera)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_log_mel_whispera_numpy)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
