/*
 * Reads four tensors and applies them to the embedding of a word. The embedding is centred on
 * `pca_mu`, projected by `pca_W` to 64 values, clamped, and weighed into one logit. An embedding
 * of zeros alone leaves early with `puste` set, its projections and logit still 0.
 */
#include "korund/mozg.h"

#include <algorithm>

#include "korund/safetensors.h"
#include "support/f16.h"

namespace muravel {

MozgKorunda wczytaj_mozg(const std::filesystem::path& plik) {
  constexpr std::size_t wejsc = MozgKorunda::wejsc, rzutow = MozgKorunda::rzutow;
  Tensory tensory = wczytaj_safetensors(plik);
  return {.pca_mu = wez_tensor(tensory, plik, "pca_mu", wejsc),
          .pca_W = wez_tensor(tensory, plik, "pca_W", wejsc * rzutow),
          .werdykt_w = wez_tensor(tensory, plik, "werdykt_w", rzutow),
          .werdykt_b = wez_tensor(tensory, plik, "werdykt_b", 1).front()};
}

WynikPca klasyfikator_pca(const MozgKorunda& mozg, std::span<const float> osadzenie) {
  // The span must hold at least 1280 values; more are ignored.
  osadzenie = osadzenie.first(MozgKorunda::wejsc);
  WynikPca wynik;
  wynik.puste = std::ranges::all_of(osadzenie, [](float x) { return x == 0; });
  if (wynik.puste) return wynik;

  // The projections are the inner loop, so that they grow side by side.
  for (std::size_t i = 0; i < osadzenie.size(); ++i) {
    const float x = do_f16(osadzenie[i]) - mozg.pca_mu[i];
    if (x == 0) continue;
    // The weights lie input after input, 64 to each: those of input 2 are 128 to 191.
    const float* const wagi = &mozg.pca_W[i * wynik.rzuty.size()];
    for (std::size_t j = 0; j < wynik.rzuty.size(); ++j) wynik.rzuty[j] += x * wagi[j];
  }
  wynik.logit = mozg.werdykt_b;
  for (std::size_t j = 0; j < wynik.rzuty.size(); ++j) {
    // Clamped only once the sums are complete, and before the verdict: a projection of 7.2 is
    // returned as 5 and weighs as 5 in the logit.
    wynik.rzuty[j] = std::clamp(wynik.rzuty[j], -5.0f, 5.0f);
    wynik.logit += double(mozg.werdykt_w[j]) * double(wynik.rzuty[j]);
  }
  return wynik;
}

}  // namespace muravel
