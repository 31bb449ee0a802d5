// A talk of any length in the core's own store: every 7.2 s 17 words, a pause, and a cut that takes
// 4 of the words away. Three hours of it have 1,500 cuts and 25,500 words.
#pragma once
#include "bridge/rekordy.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"

namespace muravel {

// Fills words, silences, cuts and segments round by round, then derives peaks and speech
// probabilities from the same timing, so that all of them agree. n rounds give n cuts and n + 1
// segments, the last of which runs to the end.
inline IdProjektu dluga_rozmowa(int obrotow) {
  constexpr int slow = 17, wycietych = 4;
  constexpr double obrot = 7.2, coSlowo = 0.38, slowo = 0.33;
  constexpr std::uint64_t czestotliwosc = 48000, szczytow = 200, ramek = 100;
  const auto probka = [](double czas) { return std::llround(czas * czestotliwosc); };

  AnalysisResult analiza{.name = "rozmowa",
                         .sampleRate = czestotliwosc,
                         .duration = obrotow * obrot,
                         .peakStep = czestotliwosc / szczytow,
                         .thresholds = {0.85, 0.6, 0.3},
                         .mode = "scripted"};
  std::int64_t koniecCiecia = 0;
  for (int i = 0; i < obrotow; ++i) {
    const double start = i * obrot;
    for (int j = 0; j < slow; ++j)
      analiza.words.push_back({"słowo" + std::to_string(j), start + j * coSlowo,
                               start + j * coSlowo + slowo, 0.9, 0.8});
    // The last word ends 16 * 0.38 + 0.33 = 6.41 s into the round, which leaves 0.79 s of silence.
    const double cisza = analiza.words.back().end;
    analiza.silences.push_back({cisza, start + obrot});

    // Both edges lie 0.02 s before a word, inside the 0.05 s gap between words. In the first round
    // that is 3.78 to 5.30 s, which takes words 10 to 13 whole.
    const double out = start + 10 * coSlowo - 0.02, into = out + wycietych * coSlowo;
    analiza.segments.push_back({koniecCiecia, probka(out)});
    analiza.cuts.push_back({out, into, into - out, 0.25 + i % 8 * 0.1});
    koniecCiecia = probka(into);
  }
  analiza.segments.push_back({koniecCiecia, probka(analiza.duration)});

  const auto mowi = [&](double czas) {
    const double w = std::fmod(czas, obrot);
    return w < slow * coSlowo && std::fmod(w, coSlowo) < slowo;
  };
  for (int i = 0; i < analiza.duration * szczytow; ++i) {
    // The loud value stays within 40 to 119, so it and its negative fit in 8 bits.
    analiza.hi.push_back(mowi(i / double{szczytow}) ? static_cast<std::int8_t>(40 + i % 80) : 1);
    analiza.lo.push_back(static_cast<std::int8_t>(-analiza.hi.back()));
  }
  for (int i = 0; i < analiza.duration * ramek; ++i)
    analiza.prob.push_back(mowi(i / double{ramek}) ? 0.9F : 0.05F);

  const Projekt opis{.nazwa = "Rozmowa", .tryb = "scripted", .trwanie = analiza.duration};
  return {nowy_projekt(katalog_projektow(), opis, analiza, {.segments = analiza.segments}).id};
}

}  // namespace muravel
