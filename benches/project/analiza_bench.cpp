#include <fstream>

#include "katalog_probny.h"
#include "polecenie.h"
#include "project/biblioteka.h"

namespace muravel {
namespace {

// Three hours at a thousand answers of the cut model a second.
AnalysisResult trzy_godziny() {
  AnalysisResult analiza;
  analiza.sampleRate = 48000;
  analiza.duration = 10800;
  analiza.peakStep = 2400;
  analiza.lo.assign(216000, -100);
  analiza.hi.assign(216000, 100);
  std::uint32_t stan = 1;
  for (int i = 0; i < 10'800'000; ++i) {
    stan = stan * 1664525 + 1013904223;
    analiza.prob.push_back(static_cast<float>(stan) * 0x1p-32F);
  }
  for (int i = 0; i < 30000; ++i)
    analiza.words.push_back({.w = "słowo", .start = i * 0.36, .end = i * 0.36 + 0.3, .conf = 0.93});
  return analiza;
}

// Made once for all that follows: the project, and the text of its probabilities alone.
const std::filesystem::path& projekty() {
  static const KatalogProbny katalog;
  static const bool gotowe = [] {
    zapisz_analize(katalog.sciezka(), "a", trzy_godziny());
    const std::string polecenie = "grep -o '\"prob\":\"[^\"]*' " +
                                  (katalog / "a/analiza.json").string() +
                                  " | cut -c9- | tr -d '\\n' > " + (katalog / "prob.txt").string();
    return std::system(polecenie.c_str()) == 0;
  }();
  if (!gotowe) std::abort();
  return katalog.sciezka();
}

void BM_wczytaj_analize(benchmark::State& stan) {
  const std::filesystem::path& katalog = projekty();
  for (auto _ : stan) benchmark::DoNotOptimize(wczytaj_analize(katalog, "a"));
}
void BM_wczytaj_analize_base64(benchmark::State& stan) {
  mierz_polecenie(stan, "base64 -d " + (projekty() / "prob.txt").string() + " > /dev/null");
}
void BM_zapisz_analize(benchmark::State& stan) {
  const std::filesystem::path& katalog = projekty();
  const AnalysisResult analiza = wczytaj_analize(katalog, "a");
  for (auto _ : stan) zapisz_analize(katalog, "b", analiza);
}
BENCHMARK(BM_wczytaj_analize)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_wczytaj_analize_base64)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_zapisz_analize)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
