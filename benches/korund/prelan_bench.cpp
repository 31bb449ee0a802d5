// An hour of speech: what Prelan is told of its words, without the models themselves.
#include "foldery.h"
#include "korund/duble.h"
#include "korund/prozodia.h"
#include "korund/przejscia.h"
#include "korund/wiersze_slow.h"
#include "polecenie.h"
#include "szum.h"

namespace muravel {
namespace {

// 9000 words in 900 sentences, of a vocabulary as in speech: few words are frequent, most are rare.
TranskrypcjaKorunda godzina() {
  TranskrypcjaKorunda wynik{.ustawienia = {.slownik = SlownikKorunda::v4}};
  // Embeddings and log-probabilities run parallel to the words: one row and one value for each, so
  // the three counts of 9000 have to change together.
  wynik.osadzenia = szum(9000 * TranskrypcjaKorunda::szerokosc_osadzenia);
  wynik.logp_slow.resize(9000, -1);
  const std::vector<float> los = szum(9000);
  for (std::size_t i = 0; i < 9000; ++i) {
    // Equal steps in the noise multiply the number, so low numbers come up often and high ones
    // seldom: -0.5 gives 1, 0 gives 54 and 0.5 about 3000.
    const int numer = int(std::exp((los[i] + 0.5) * std::log(3000)));
    // Every tenth word carries the full stop that ends a sentence. Words start 0.4 s apart and
    // last 0.35 s, so word 9 runs from 3.6 to 3.95 s and 9000 of them fill 3600 s.
    wynik.slowa.push_back({.tekst = fmt::format("{:03}słowo{}", numer, i % 10 == 9 ? "." : ""),
                           .start = 0.4 * double(i),
                           .koniec = 0.4 * double(i) + 0.35});
  }
  return wynik;
}

void BM_zdania(benchmark::State& stan) {
  const TranskrypcjaKorunda transkrypcja = godzina();
  // Noise fills the weights. Their sizes belong together: 1280, 1280 * 64 and 64.
  const MozgKorunda mozg{szum(1280), szum(1280 * 64), szum(64), 0};
  for (auto _ : stan) benchmark::DoNotOptimize(cechy_zdan(transkrypcja, mozg, 360000));
}
BENCHMARK(BM_zdania)->UseRealTime()->Unit(benchmark::kMillisecond);

void BM_powtorzenia(benchmark::State& stan) {
  const TranskrypcjaKorunda transkrypcja = godzina();
  // The sentences are worked out here, once, so that the loop times only what is built on them.
  const ZdaniaTarnika zdania =
      cechy_zdan(transkrypcja, {szum(1280), szum(1280 * 64), szum(64), 0}, 360000);
  // One empty draft for each sentence.
  const std::vector<Szkic> szkice(zdania.zdania.size());
  std::vector<SlowoPrzejsc> slowa;
  for (const SlowoToru& slowo : transkrypcja.slowa)
    slowa.push_back({slowo.tekst, float(slowo.start), {}});
  // As many trees as such an ensemble may have, of 63 nodes each.
  std::vector<ZespolDrzew::Wezel> drzewo;
  // The children of node i are 2i + 1 and 2i + 2, so nodes 0 to 30 branch and 31 to 62 are leaves,
  // in six levels. Node 30 points to 61 and 62, the last two; the child numbers of leaves lie past
  // the end and mustn't be followed.
  for (std::size_t i = 0; i < 63; ++i)
    drzewo.push_back({i % 24, 0.3, 2 * i + 1, 2 * i + 2, i >= 31, 0.001, false});
  // 500 copies of the one tree, or 31,500 nodes; cechy_dubli gets this ensemble twice.
  const ZespolDrzew zespol{0, {500, drzewo}};
  // Four steps share one figure, so a slower result doesn't tell which of them it comes from.
  for (auto _ : stan) {
    benchmark::DoNotOptimize(wiersze_slow_prelana(transkrypcja, zdania, 20));
    benchmark::DoNotOptimize(cechy_dopasowan_zdan(zdania, szkice));
    benchmark::DoNotOptimize(cechy_dubli({zespol, zespol, 20}, zdania, szkice));
    benchmark::DoNotOptimize(cechy_przejsc({12, {}}, slowa));
  }
}
BENCHMARK(BM_powtorzenia)->UseRealTime()->Unit(benchmark::kMillisecond);

// A minute of sound, all of it words.
void BM_prozodia(benchmark::State& stan) {
  const std::vector<float> probki = szum(60 * 16000);
  std::vector<SlowoProzodii> slowa;
  // 150 words of 0.4 s fill the minute, each ending where the next starts. i / 10 is a
  // whole-number division: words 0 to 9 get 0, words 10 to 19 get 1, and the last ten get 14.
  for (std::size_t i = 0; i < 150; ++i)
    slowa.push_back({0.4f * float(i), 0.4f * float(i + 1), i / 10, 5});
  for (auto _ : stan) benchmark::DoNotOptimize(cechy_prozodii(probki, slowa));
}
void BM_prozodia_numpy(benchmark::State& stan) {
  mierz_polecenie(stan, "/usr/bin/python3 " + (odniesienia / "prozodia.py").string() + " " +
                            plik_szumu(1, 16000, FormatProbek::calkowite16));
}
BENCHMARK(BM_prozodia)->UseRealTime()->Unit(benchmark::kMillisecond);
// Iterations(1) fixes a single pass, where the library would otherwise choose the number itself.
BENCHMARK(BM_prozodia_numpy)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
