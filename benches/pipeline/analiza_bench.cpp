// An hour of speech, analysed with models that cost next to nothing: what remains is our own work.
#include "pipeline/analiza.h"

#include <fstream>

#include "audio/wav.h"
#include "foldery.h"
#include "katalog_probny.h"
#include "platforma/pamiec.h"
#include "polecenie.h"
#include "tony.h"

namespace muravel {
namespace {

constexpr double godzina = 3600;

// Writes the hour of tones on the first call only; the static folder keeps the file for the
// benchmarks that follow.
std::string nagranie() {
  static const KatalogProbny katalog;
  const auto plik = katalog / "godzina.wav";
  if (!std::filesystem::exists(plik)) {
    std::vector<Nuta> nuty;
    // The step is computed after the push, so the gaps repeat as 0.9, 1.3 and 0.5 s: notes start
    // at 0.5, 1.4, 2.7, 3.2 and so on, with the two tones taking turns.
    for (double kiedy = 0.5; kiedy < godzina - 1; kiedy += 0.5 + 0.4 * (nuty.size() % 3))
      nuty.push_back({kiedy, nuty.size() % 2 ? Ton::tak : Ton::dom});
    zapisz_wav(Dzwiek{{zagraj(nuty, godzina, 48000)}, 48000}, FormatProbek::calkowite16, plik);
  }
  return plik.string();
}

void BM_analiza(benchmark::State& stan, const char* model, const char* tryb) {
  // Must come before the peak is reset, or the memory used for making the recording would count as
  // the analysis's own.
  const std::string plik = nagranie();
  PotokAnalizy potok(modele_probne, modele_probne / "parakeet-onnx",
                     {modele_probne / "whisper-fenka4a-onnx", modele_probne / "onnx"});
  // The temporary stream closes at the end of this statement, so the reset has been written out
  // before the baseline is read.
  std::ofstream("/proc/self/clear_refs") << 5;  // the peak begins anew
  // Read after the pipeline is built: what the process holds by then is left out of peak_MB.
  const std::uint64_t przedtem = pamiec_procesu()->teraz;
  for (auto _ : stan) {
    const AnalysisResult wynik = uruchom_analize(potok, plik, {.tryb = tryb, .model = model},
                                                 [](std::string_view, double) {});
    const double mb = 1 << 20, probek_16k = 16000 * godzina;
    const double na_ramke = double(opis_modelu(model).cechy_na_ramke);
    stan.counters["peak_MB"] = double(pamiec_procesu()->szczyt - przedtem) / mb;
    // What the 16 kHz samples and the feature matrix take as floats, to set beside the measured
    // peak. The samples alone are 57.6 million values, about 220 MB.
    stan.counters["samples_and_matrix_MB"] =
        sizeof(float) * (probek_16k + double(wynik.prob.size()) * na_ramke) / mb;
  }
}
// A single iteration, because the peak is reset once, before the loop: a second pass would report
// the higher peak of the two.
BENCHMARK_CAPTURE(BM_analiza, 10_ms, "kelpa37f", "scripted")
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BM_analiza, korund, "korund_wew12d", "scripted")
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BM_analiza, 1_ms, "wolmar41test", "scripted")
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BM_analiza, 1_ms_freeroam, "wolmar41test", "freeroam")
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// What finds the pauses of a recording without us.
void BM_analiza_ffmpeg(benchmark::State& stan) {
  // The command is put together before the timed loop starts, so making the recording isn't
  // measured.
  mierz_polecenie(stan, "ffmpeg -v error -i " + nagranie() + " -af silencedetect -f null -");
}
BENCHMARK(BM_analiza_ffmpeg)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
