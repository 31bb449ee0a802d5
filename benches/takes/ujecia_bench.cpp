/*
 * Times the grouping of repeated takes over an hour of made-up utterances, and Python's difflib
 * comparing the same texts as a yardstick. Both benchmarks get their input from wypowiedzi(),
 * which returns the same list on every call.
 */
#include "takes/ujecia.h"

#include <fstream>
#include <random>

#include "katalog_probny.h"
#include "polecenie.h"

namespace muravel {
namespace {

// An hour of talk: an utterance of thirty words every six seconds.
std::vector<Utterance> wypowiedzi() {
  // The fixed seed keeps the words equal between runs and between the two benchmarks.
  std::mt19937 los(1);
  std::vector<Utterance> wynik(600);
  for (std::size_t i = 0; i < wynik.size(); ++i) {
    // Each utterance lasts 5 s and leaves a pause of 1 s; 600 of them fill 3600 s.
    wynik[i].start = 6 * static_cast<double>(i);
    wynik[i].end = wynik[i].start + 5;
    for (int slowo = 0; slowo < 30; ++slowo) {
      std::string& litery = wynik[i].tokens.emplace_back();
      // The length is drawn once per word, from 2 to 9 letters. The string holds 22 letters, with
      // a, e, i and o twice so that they come up more often.
      for (std::size_t ile = 2 + los() % 8; litery.size() < ile;)
        litery += "aaeeiioouynrstlzkmdwpc"[los() % 22];
    }
  }
  return wynik;
}

void BM_grupy_ujec(benchmark::State& stan) {
  const std::vector<Utterance> lista = wypowiedzi();
  for (auto _ : stan) benchmark::DoNotOptimize(grupy_ujec(lista));
}

void BM_grupy_ujec_difflib(benchmark::State& stan) {
  const KatalogProbny katalog;
  const std::filesystem::path plik = katalog / "teksty";
  std::ofstream teksty(plik);
  for (const Utterance& wypowiedz : wypowiedzi()) {
    for (const std::string& token : wypowiedz.tokens) teksty << token << ' ';
    teksty << '\n';
  }
  // Closed before Python starts, or text still in the buffer would be missing from the file.
  teksty.close();
  // Compares each line with up to six lines before it: 3579 pairs for 600 lines. Python's start-up
  // is part of the time.
  mierz_polecenie(stan,
                  "/usr/bin/python3 -c 'import difflib, sys\n"
                  "t = open(sys.argv[1]).read().splitlines()\n"
                  "for i, b in enumerate(t):\n"
                  "  for a in t[max(i - 6, 0):i]:\n"
                  "    difflib.SequenceMatcher(None, a, b, False).ratio()' " +
                      plik.string());
}

BENCHMARK(BM_grupy_ujec)->Unit(benchmark::kMillisecond);
// Wall-clock time, since the work happens in a child process whose CPU time isn't the benchmark's
// own.
BENCHMARK(BM_grupy_ujec_difflib)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
