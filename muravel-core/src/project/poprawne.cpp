#include "project/poprawne.h"

#include <algorithm>
#include <utility>

#include "support/json.h"

namespace muravel {
namespace {

constexpr std::int64_t najwyzsza_czestotliwosc = 3'000'000;
constexpr std::int64_t najdluzej = 10'000'000;  // seconds

// Pieces of a recording that ends before `koniec`. Moved ones may overlap, and somebody may like
// pauses, but no edit takes many times as long as its recording.
void popraw(std::vector<Seg>& fragmenty, std::int64_t koniec) {
  constexpr std::size_t najwiecej = 100'000;
  constexpr std::int64_t przerwy = std::int64_t{1} << 29;  // three hours at 48 kHz
  for (Seg& seg : fragmenty) {
    seg.r0 = std::max<std::int64_t>(seg.r0, 0);
    if (!seg.cisza) seg.r1 = std::min(seg.r1, koniec);
  }
  std::int64_t nagrane = 0;
  for (const Seg& seg : fragmenty)
    if (!seg.cisza) nagrane = std::max(nagrane, seg.r1);
  std::int64_t zostalo = 4 * nagrane + przerwy;
  std::erase_if(fragmenty, [&](const Seg& seg) {
    if (seg.r1 <= seg.r0 || seg.r1 - seg.r0 > zostalo) return true;
    zostalo -= seg.r1 - seg.r0;
    return false;
  });
  if (fragmenty.size() > najwiecej) fragmenty.resize(najwiecej);
}

void bez_obcych(std::vector<std::uint64_t>& indeksy, std::size_t ile) {
  std::erase_if(indeksy, [&](std::uint64_t i) { return i >= ile; });
}

}  // namespace

bool popraw(Montaz& montaz) {
  const std::vector<Seg> zapisane = montaz.segments;
  popraw(montaz.segments, najwyzsza_czestotliwosc * najdluzej);
  bool zmienione = montaz.segments != zapisane;
  const auto ogranicz = [&]<class T>(T& wartosc) {
    constexpr T najwiecej = 100;  // far more than anybody can set
    const T dobra = std::clamp(wartosc, T{0}, najwiecej);
    zmienione |= std::exchange(wartosc, dobra) != dobra;
  };
  for (Sciezka& sciezka : montaz.sciezki) ogranicz(sciezka.gain);
  ogranicz(montaz.luz);
  return zmienione;
}

void popraw(AnalysisResult& analiza) {
  if (analiza.sampleRate == 0 || analiza.sampleRate > najwyzsza_czestotliwosc)
    throw BladJson("invalid value of `sampleRate`");
  if (analiza.peakStep == 0 || analiza.peakStep > analiza.sampleRate ||
      analiza.lo.size() != analiza.hi.size()) {
    analiza.lo = analiza.hi = {};  // nobody knows where they lie
    analiza.peakStep = 1;
  }
  // The length is known twice.
  const auto hz = static_cast<double>(analiza.sampleRate);
  const double wedlug_szczytow = static_cast<double>(analiza.lo.size() * analiza.peakStep) / hz;
  if (analiza.duration < 0 || analiza.duration > najdluzej) analiza.duration = wedlug_szczytow;
  popraw(analiza.segments,
         static_cast<std::int64_t>((std::max(analiza.duration, wedlug_szczytow) + 1) * hz));
  for (auto& grupa : analiza.takeGroups) bez_obcych(grupa, analiza.utterances.size());
}

}  // namespace muravel
