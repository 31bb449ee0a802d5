// A saved project of ten seconds: speech from 1 to 4 and from 6 to 9 s.
#pragma once
#include "project/biblioteka.h"
#include "project/miejsca.h"

namespace muravel {

// Makes the project that other tests work on, without analysing any sound. The analysis is written
// by hand so that its segments, words, cut and silences tell of the same ten seconds; it is then
// saved among the projects, and callers get the id.
inline AnalysisResult probna_analiza() {
  AnalysisResult analiza{.name = "nagranie",
                         .sampleRate = 1000,
                         .duration = 10,
                         .peakStep = 5,
                         .lo = std::vector<std::int8_t>(2000, -1),
                         .hi = std::vector<std::int8_t>(2000, 1),
                         .prob = std::vector<float>(1000, 0.1f),
                         .segments = {{1000, 4000}, {6000, 9000}},
                         .cuts = {{.out = 4, .into = 6, .removed = 2, .conf = 0.8}},
                         .words = {{"raz", 1, 4, 0.9, 0.8}, {"dwa", 6, 9, 0.7, 0.6}},
                         .silences = {{0, 1}, {4, 6}, {9, 10}},
                         .noSpeech = {7},
                         .mode = "scripted",
                         .modelID = "kelpa37f",
                         .utterances = {{.start = 1, .end = 4, .text = "raz", .nWords = 1}},
                         .takeGroups = {{0}},
                         .ostrzezenieSkrotu = true};
  // Segments are in milliseconds, prob has a value per 10 ms and hi one per 5 ms: 1000 to 4000
  // fills prob from 100 to 399 and hi from 200 to 799.
  for (const auto& [r0, r1, cisza] : analiza.segments) {
    std::fill(analiza.prob.begin() + r0 / 10, analiza.prob.begin() + r1 / 10, 0.9f);
    std::fill(analiza.hi.begin() + r0 / 5, analiza.hi.begin() + r1 / 5, 100);
  }
  return analiza;
}

inline std::string probny_projekt(const std::filesystem::path& zrodlo = {}) {
  // The length has to agree with the duration in probna_analiza().
  Projekt opis{.nazwa = "Rozmowa", .tryb = "scripted", .trwanie = 10};
  ustaw_zrodlo(opis, zrodlo);
  return nowy_projekt(katalog_projektow(), opis, probna_analiza(), {}).id;
}

}  // namespace muravel
