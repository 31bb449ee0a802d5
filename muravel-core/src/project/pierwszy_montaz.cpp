/*
 * Begins with the analysis's segments and, for each clip without a word, replaces whatever they
 * hold there with the whole clip.
 */
#include "project/pierwszy_montaz.h"

#include <algorithm>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double ramka_slow = 0.08;  // seconds by which a word can seem to begin early

}  // namespace

std::vector<Seg> pierwszy_montaz(const AnalysisResult& analiza, const std::vector<Klip>& klipy) {
  std::vector<Seg> segmenty = analiza.segments;
  for (const Klip& klip : klipy) {
    if (std::ranges::any_of(analiza.words, [&](const Word& slowo) {
          // A word seeming to start at 9.95 s counts as 10.03 s, and so belongs to a clip that
          // begins at 10 s.
          const auto ramka = nasycona<std::int64_t>((slowo.start + ramka_slow) * analiza.sampleRate);
          return ramka >= klip.r0 && ramka < klip.r1;
        }))
      continue;
    std::vector<Seg> obok;
    // Cuts the clip's range out: a segment 50-300 around a clip 100-200 leaves 50-100 and 200-300.
    for (const Seg& seg : segmenty) {
      if (seg.r0 < klip.r0) obok.push_back({seg.r0, std::min(seg.r1, klip.r0)});
      if (seg.r1 > klip.r1) obok.push_back({std::max(seg.r0, klip.r1), seg.r1});
    }
    obok.push_back({klip.r0, klip.r1});
    std::ranges::sort(obok, {}, &Seg::r0);
    segmenty = std::move(obok);
  }
  return segmenty;
}

}  // namespace muravel
