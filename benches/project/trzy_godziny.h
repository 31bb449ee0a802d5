// The analysis of three hours of talk at a thousand answers of the cut model a second.
#pragma once
#include "project/rekordy.h"

namespace muravel {

inline AnalysisResult trzy_godziny() {
  AnalysisResult analiza;
  analiza.sampleRate = 48000;
  analiza.duration = 10800;
  analiza.peakStep = 2400;
  analiza.lo.assign(216000, -100);
  analiza.hi.assign(216000, 100);
  std::uint32_t stan = 1;
  for (int i = 0; i < 10'800'000; ++i) {
    stan = stan * 1664525 + 1013904223;
    const bool slowo = i % 360 < 300;
    analiza.prob.push_back((slowo ? 0.85F : 0.05F) + static_cast<float>(stan) * 0x1p-32F / 10);
  }
  for (int i = 0; i < 30000; ++i)
    analiza.words.push_back({.w = "słowo", .start = i * 0.36, .end = i * 0.36 + 0.3, .conf = 0.93});
  return analiza;
}

}  // namespace muravel
