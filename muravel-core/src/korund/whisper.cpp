/*
 * Runs the four graphs of a Whisper-style model: mel spectrograms become encoder states, the
 * states become cross-attention keys and values, and from these the decoder writes tokens; a CTC
 * head reads the states on its own. The caller holds the states and keys and passes them on, so
 * one encoding can serve several decodings. The decoder's memory lives only within a single call.
 * Shared counters gather the time of the runs for the report.
 */
#include "korund/whisper.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <limits>
#include <numeric>

#include "korund/mel.h"
#include "support/rownolegle.h"
#include "support/srodowisko.h"
#include "support/tablica.h"

namespace muravel {
namespace {

constexpr std::size_t mel_okna = ramek_mel * pasm_whispera;

// Both the check for the files and the loading take their paths from here, so they can't disagree.
struct PlikiWhispera {
  std::filesystem::path enkoder, dekoder, krzyzowe, ctc;

  explicit PlikiWhispera(const FolderyWhispera& foldery)
      : enkoder(foldery.rdzen / "whisper_fenka4a_encoder.onnx"),
        dekoder(foldery.rdzen / "whisper_fenka4a_decoder.onnx"),
        krzyzowe(foldery.reszta / "whisper_fenka4a_cross_kv.onnx"),
        ctc(foldery.reszta / "whisper_fenka4a_ctc.onnx") {}
};

// The arena is off unless its variable is set to something other than "0"; the other two are on
// unless theirs is "0".
OpcjeSesji opcje_ze_srodowiska() {
  const Srodowisko& s = srodowisko();
  return {
      .arena = s.whisper_arena.ustawiona() && !s.whisper_arena.rowna("0"),
      .optymalizacja = s.whisper_skladaj.rowna("0") ? Optymalizacja::bez : Optymalizacja::ukladu,
      .przepakowanie = !s.whisper_prepack.rowna("0")};
}

// Atomic, so that runs on several threads can add to it. Their times are summed and may exceed the
// time that passed.
struct Licznik {
  std::string_view nazwa;
  std::atomic<std::uint64_t> mikrosekund = 0, wywolan = 0;
};
// The decoder's steps are also part of the decoding's time, so the counters don't add up to a
// total.
Licznik enkodera{"enkoder"}, glowicy{"ctc"}, krzyzowej{"krzyżowa"}, dekodowania{"dekodowanie"},
    krokow{"  w tym kroki dekodera"}, mozgu{"mózg"};

// Work that fails doesn't count.
template <class F>
auto mierzone(Licznik& licznik, F&& praca) {
  using namespace std::chrono;
  const auto poczatek = steady_clock::now();
  auto wynik = praca();
  licznik.mikrosekund +=
      std::uint64_t(duration_cast<microseconds>(steady_clock::now() - poczatek).count());
  ++licznik.wywolan;
  return wynik;
}

const Tensor& wez(const WyjsciaModelu& wyjscia, std::string_view nazwa) {
  if (const Tensor* tensor = wyjscia.znajdz(nazwa)) return *tensor;
  throw Blad(fmt::format("brak {}", nazwa));
}

// The decoder's memory of earlier tokens is what its last run gave.
WyjsciaModelu pusta_pamiec(std::size_t okien) {
  // Named like the decoder's outputs and with a length of 0, so that the first step can be run
  // like the later ones.
  constexpr std::int64_t warstw = 4;
  WyjsciaModelu pamiec;
  for (const char* nazwa : {"self_k_out", "self_v_out"})
    pamiec.dodaj(nazwa, Tensor(std::span<const float>(),
                               {warstw, std::int64_t(okien), 0, std::int64_t(szerokosc_stanu)}));
  return pamiec;
}

// Every window goes on with as many tokens.
WyjsciaModelu dekoduj(const ModelWhispera& model, std::span<const std::int64_t> tokeny,
                      const KrzyzoweKV& kv, const WyjsciaModelu& pamiec,
                      std::initializer_list<const char*> wyjscia) {
  // `tokeny` holds window after window: 6 tokens for 2 windows become a 2 × 3 tensor. There must
  // be at least one window, and the tokens must divide evenly.
  const auto okien = std::int64_t(kv.okien);
  return model.dekoder.uruchom(
      {{"tokens", Tensor(tokeny, {okien, std::int64_t(tokeny.size()) / okien})},
       {"self_k", wez(pamiec, "self_k_out")},
       {"self_v", wez(pamiec, "self_v_out")},
       {"cross_k", wez(kv.wartosci, "cross_k")},
       {"cross_v", wez(kv.wartosci, "cross_v")}},
      wyjscia);
}

// The same tokens for every window.
std::vector<std::int64_t> powtorzone(std::span<const TokenKorunda> tokeny, std::size_t okien) {
  std::vector<std::int64_t> wynik;
  for (std::size_t i = 0; i < okien; ++i) wynik.insert(wynik.end(), tokeny.begin(), tokeny.end());
  return wynik;
}

float najwiekszy(std::span<const float> logity) {
  // A NaN is passed over as long as there is a number, so the result is NaN only when all of them
  // are.
  return tablica(logity).maxCoeff<Eigen::PropagateNumbers>();
}

// The logarithm of their exponentials' sum: less it, a logit is a log-probability. Spoils them.
float log_sumy(std::span<float> logity) {
  const float szczyt = najwiekszy(logity);
  // Infinity less infinity would be NaN below.
  if (!std::isfinite(szczyt)) return szczyt;
  // Less the peak, the largest exponential is 1 and can't overflow: two logits of 1000 give 1000 +
  // log 2, about 1000.69.
  tablica(logity) = (tablica(logity) - szczyt).exp();
  return szczyt + std::log(std::accumulate(logity.begin(), logity.end(), 0.0f));
}

}  // namespace

bool whisper_dostepny(const FolderyWhispera& foldery) {
  const PlikiWhispera pliki(foldery);
  return std::ranges::all_of(std::array{pliki.enkoder, pliki.dekoder, pliki.krzyzowe, pliki.ctc},
                             jest_plik);
}

ModelWhispera wczytaj_whisper(const FolderyWhispera& foldery, Urzadzenie urzadzenie) {
  const PlikiWhispera pliki(foldery);
  const OpcjeSesji opcje = opcje_ze_srodowiska();
  return {.enkoder = zbuduj_sesje(pliki.enkoder, urzadzenie, opcje),
          .krzyzowe = zbuduj_sesje(pliki.krzyzowe, urzadzenie),
          .dekoder = zbuduj_sesje(pliki.dekoder, urzadzenie, opcje),
          .ctc = zbuduj_sesje(pliki.ctc, urzadzenie)};
}

std::vector<float> uruchom_enkoder(const ModelWhispera& model, std::span<const float> mel) {
  return jako("whisper", [&] {
    const std::size_t okien = mel.size() / mel_okna;
    const Tensor wejscie(mel, {std::int64_t(okien), ramek_mel, pasm_whispera});
    const WyjsciaModelu wyjscia = mierzone(enkodera, [&] {
      return model.enkoder.uruchom({{"mel", wejscie}}, {"enc"});
    });
    const auto stany = wyjscia.pierwsze_f32("enc", okien * stanow_okna);
    return std::vector(stany.begin(), stany.end());
  });
}

KrzyzoweKV krzyzowe_kv(const ModelWhispera& model, std::span<const float> stany) {
  return jako("whisper", [&] {
    const std::size_t okien = stany.size() / stanow_okna;
    const Tensor enc(stany, {std::int64_t(okien), ramek_okna, szerokosc_stanu});
    KrzyzoweKV kv{mierzone(krzyzowej,
                           [&] {
                             return model.krzyzowe.uruchom({{"enc", enc}}, {"cross_k", "cross_v"});
                           }),
                  okien};
    // Looked up only so that a graph without one of them fails here and not in the first decoding.
    for (const char* nazwa : {"cross_k", "cross_v"}) wez(kv.wartosci, nazwa);
    return kv;
  });
}

std::vector<float> glowica_ctc(const ModelWhispera& model, std::span<const float> stany,
                               std::size_t ramek) {
  return jako("whisper", [&] {
    // A window with no frames still gives one. `stany` must hold at least as many frames as this
    // leaves.
    ramek = std::clamp<std::size_t>(ramek, 1, ramek_okna);
    const Tensor enc(stany.first(ramek * szerokosc_stanu),
                     {1, std::int64_t(ramek), szerokosc_stanu});
    const WyjsciaModelu wyjscia = mierzone(glowicy, [&] {
      return model.ctc.uruchom({{"enc", enc}}, {"logp"});
    });
    const auto logp = wyjscia.wez("logp").f32();
    return std::vector(logp.begin(), logp.end());
  });
}

std::vector<float> logity_prefiksu(const ModelWhispera& model, const KrzyzoweKV& kv,
                                   std::span<const TokenKorunda> prefiks) {
  return jako("whisper", [&] {
    const WyjsciaModelu wyjscia =
        dekoduj(model, powtorzone(prefiks, kv.okien), kv, pusta_pamiec(kv.okien), {"logits"});
    // The logits after the prefix's last token, from the first window if there are several.
    const auto logity =
        wyjscia.pierwsze_f32("logits", prefiks.size() * tokenow_korunda).last(tokenow_korunda);
    return std::vector(logity.begin(), logity.end());
  });
}

// Writes all windows in step, taking the likeliest token each time. The first step feeds the whole
// beginning, later ones just the last token of each window, as the memory holds the rest. A
// window's text stops before its end token, or after `najwiecej` steps without one.
std::vector<ZapisOkna> dekoduj_zachlannie(const ModelWhispera& model, const KrzyzoweKV& kv,
                                          const RegulyZapisu& reguly) {
  const auto pisz = [&] {
    std::vector<ZapisOkna> zapisy(kv.okien);
    std::vector<char> skonczone(kv.okien);
    std::vector<std::int64_t> tokeny = powtorzone(reguly.poczatek, kv.okien);
    WyjsciaModelu pamiec = pusta_pamiec(kv.okien);
    std::vector<float> logity(tokenow_korunda);
    for (std::size_t krok = 0; krok < reguly.najwiecej; ++krok) {
      WyjsciaModelu wyjscia = mierzone(krokow, [&] {
        return dekoduj(model, tokeny, kv, pamiec, {"logits", "self_k_out", "self_v_out"});
      });
      // Must be worked out before `tokeny` shrinks. With a beginning of 3 tokens, each window
      // first has 3 rows of logits, of which the last one foretells the next token; later it has 1
      // row.
      const std::size_t na_okno = tokeny.size() / kv.okien * tokenow_korunda;
      const auto wszystkie = wyjscia.pierwsze_f32("logits", kv.okien * na_okno);

      tokeny.resize(kv.okien);  // a finished window goes on too, but nothing of it is kept
      for (std::size_t i = 0; i < kv.okien; ++i) {
        const auto ostatnie =
            wszystkie.subspan((i + 1) * na_okno - tokenow_korunda, tokenow_korunda);
        tablica(logity) = tablica(ostatnie) + tablica(reguly.tlumienie);
        if (krok == 0 && reguly.cos_napisz)
          logity[reguly.spacja] = logity[reguly.koniec] = -std::numeric_limits<float>::infinity();

        const float szczyt = najwiekszy(logity);
        // NaN equals nothing, not even itself, so with a peak of NaN the search runs to the end.
        // Among equal peaks the lowest token wins.
        const auto token = TokenKorunda(std::ranges::find(logity, szczyt) - logity.begin());
        if (token == logity.size()) throw Blad("logits nie są liczbami");
        tokeny[i] = token;
        if (token == reguly.koniec) skonczone[i] = true;
        if (skonczone[i]) continue;
        const float pewnosc = std::exp(szczyt - log_sumy(logity));
        // Catches a single NaN among the logits: the peak passes it over, but the sum doesn't.
        sprawdz_skonczone("logits", std::span(&pewnosc, 1));
        zapisy[i].tokeny.push_back(token);
        zapisy[i].pewnosci.push_back(pewnosc);
      }
      if (std::ranges::count(skonczone, false) == 0) break;
      // Only now, as `wszystkie` looks into these outputs.
      pamiec = std::move(wyjscia);
    }
    return zapisy;
  };
  return jako("whisper", [&] { return mierzone(dekodowania, pisz); });
}

// Runs a finished text through the decoder at once, for one window. `od_tokenu` must be at least
// 1, since a token's probability stands in the row before it: with 4 tokens and `od_tokenu` 3, row
// 2 gives the only value.
PrzebiegMozgu przebieg_mozgu(const ModelWhispera& model, const KrzyzoweKV& kv,
                             std::span<const TokenKorunda> tokeny, std::size_t od_tokenu) {
  return jako("whisper", [&] {
    const std::vector<std::int64_t> wejscie(tokeny.begin(), tokeny.end());
    const WyjsciaModelu wyjscia = mierzone(mozgu, [&] {
      return dekoduj(model, wejscie, kv, pusta_pamiec(1), {"logits", "mozg"});
    });
    const auto mozg = wyjscia.pierwsze_f32("mozg", tokeny.size() * szerokosc_stanu);
    const auto logity = wyjscia.pierwsze_f32("logits", tokeny.size() * tokenow_korunda);

    PrzebiegMozgu wynik{{mozg.begin(), mozg.end()}, std::vector<float>(tokeny.size() - od_tokenu)};
    rownolegle(wynik.logp.size(), [&](std::size_t i) {
      const std::size_t token = od_tokenu + i;
      const auto przed = logity.subspan((token - 1) * tokenow_korunda, tokenow_korunda);
      // Each task needs a copy of its own, since log_sumy spoils it while the token's logit is
      // read from the original.
      std::vector<float> kopia(przed.begin(), przed.end());
      wynik.logp[i] = przed[tokeny[token]] - log_sumy(kopia);
    });
    return wynik;
  });
}

// Runs encoder, keys and decoder on made-up input and drops the results. The decoder gets input of
// the same kinds as in dekoduj_zachlannie: several tokens with an empty memory, then one at a time
// as the memory grows. These steps don't count in the report, though the encoder's run does.
void przebieg_probny(const ModelWhispera& model) {
  std::vector<float> mel(mel_okna);
  for (std::size_t i = 0; i < mel.size(); ++i) mel[i] = (float(i % 97) / 97 - 0.5f) * 0.8f;
  const KrzyzoweKV kv = krzyzowe_kv(model, uruchom_enkoder(model, mel));
  jako("whisper", [&] {
    const std::array<std::int64_t, 4> tokeny = {220, 220, 220, 220};
    WyjsciaModelu pamiec = pusta_pamiec(1);
    for (int krok = 0; krok < 24; ++krok)
      pamiec = dekoduj(model, krok == 0 ? std::span(tokeny) : std::span(tokeny).first(1), kv,
                       pamiec, {"logits", "self_k_out", "self_v_out"});
  });
}

std::string raport_czasu() {
  std::string raport;
  // Time and count are read one after the other, so work that ends in between may show in just
  // one.
  for (const Licznik* licznik : {&enkodera, &glowicy, &krzyzowej, &dekodowania, &krokow, &mozgu})
    raport += fmt::format("{}{} {:.1f} s / {} wywołań", raport.empty() ? "" : " · ", licznik->nazwa,
                          double(licznik->mikrosekund) / 1e6, licznik->wywolan.load());
  return raport;
}

}  // namespace muravel
