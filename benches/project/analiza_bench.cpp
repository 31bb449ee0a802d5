/*
 * Times reading and writing the stored analysis of a three-hour recording, with a plain base64
 * decoder as the yardstick for reading. projekty() prepares the files on first use; project "a" is
 * the one that is read, and "b" takes the writes, so the measured saves never touch what the other
 * benchmarks load.
 */
#include "katalog_probny.h"
#include "polecenie.h"
#include "project/biblioteka.h"
#include "project/trzy_godziny.h"

namespace muravel {
namespace {

// Made once for all that follows: the project, and the text of its probabilities alone.
const std::filesystem::path& projekty() {
  static const KatalogProbny katalog;
  // This file is made last, so its presence means that the folders and the analysis are there too.
  if (!std::filesystem::exists(katalog / "prob.txt")) {
    for (const char* id : {"a", "b"}) std::filesystem::create_directory(katalog / id);
    zapisz_analize(katalog.sciezka(), "a", trzy_godziny());
    // The match begins with the eight characters "prob":" including quotes, so cut keeps
    // everything from the ninth on; tr drops the newline, leaving bare base64.
    wykonaj("grep -o '\"prob\":\"[^\"]*' " + (katalog / "a/analiza.json").string() +
            " | cut -c9- | tr -d '\\n' > " + (katalog / "prob.txt").string());
  }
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
