/*
 * Keeps the anchors of projects in one store under the project's id. kotwice_projektu answers from
 * the store and computes only on a miss, from the project's analysis; przygotuj_kotwice computes
 * without looking first and puts the result in. Callers share a set by pointer, so
 * zapomnij_kotwice doesn't take it from one still using it.
 */
#include "muravel-ffi/src/api/kotwice.h"

#include <algorithm>

#include "model/opis.h"
#include "project/otwarte.h"
#include "project/podreczne.h"

namespace muravel::api {
namespace {

PodreczneProjektow<ZbiorKotwic>& kotwice() {
  // Never deleted, so it can still be used while static objects are being destroyed at exit.
  static auto& kotwice = *new PodreczneProjektow<ZbiorKotwic>;
  return kotwice;
}

// How loud each step of the waveform is, from 0 to 1.
std::vector<float> poziomy(const AnalysisResult& analiza) {
  std::vector<float> poziomy(analiza.lo.size());
  std::ranges::transform(analiza.lo, analiza.hi, poziomy.begin(), [](int lo, int hi) {
    // The side further from zero counts: lo -64 and hi 30 give 64 / 127, about 0.5.
    return static_cast<float>(std::max(std::abs(lo), std::abs(hi))) / 127;
  });
  return poziomy;
}

}  // namespace

std::shared_ptr<const ZbiorKotwic> kotwice_projektu(std::string_view id) {
  auto znane = kotwice().znajdz(id);
  return znane ? znane : przygotuj_kotwice(id, *analiza_projektu(id));
}

std::shared_ptr<const ZbiorKotwic> przygotuj_kotwice(std::string_view id,
                                                     const AnalysisResult& analiza) {
  const std::vector<float> fala = poziomy(analiza);
  auto znalezione = std::make_shared<const ZbiorKotwic>(szukaj_kotwic(
      {.slowa = analiza.words,
       .cisze = analiza.silences,
       .siatka = opis_modelu(analiza.modelID).siatka,
       .prob = analiza.prob,
       .poziomy = fala,
       .poziomow_na_sekunde = double(analiza.sampleRate) / double(analiza.peakStep)}));
  kotwice().wstaw(id, znalezione);
  return znalezione;
}

void zapomnij_kotwice(std::string_view id) { kotwice().usun(id); }

}  // namespace muravel::api
