#include "audio/dzwiek.h"

#include <algorithm>

namespace muravel {

std::vector<float> do_mono(const Kanaly& kanaly) {
  if (kanaly.empty()) return {};
  std::vector<float> mono = kanaly.front();
  if (kanaly.size() == 1) return mono;
  for (std::size_t k = 1; k < kanaly.size(); ++k)
    for (std::size_t i = 0; i < mono.size(); ++i) mono[i] += kanaly[k][i];
  const float udzial = 1.0F / static_cast<float>(kanaly.size());
  for (float& probka : mono) probka *= udzial;
  return mono;
}

ZrodloDzwieku::Odcinek ZrodloDzwieku::istniejacy(std::int64_t od, std::int64_t ile) const {
  od = std::clamp<std::int64_t>(od, 0, ramek());
  return {od, std::clamp<std::int64_t>(ile, 0, ramek() - od)};
}

Kanaly DzwiekWPamieci::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  Kanaly wynik;
  wynik.reserve(dzwiek_.kanaly.size());
  for (const auto& kanal : dzwiek_.kanaly) {
    const auto poczatek = kanal.begin() + odcinek.od;
    wynik.emplace_back(poczatek, poczatek + odcinek.ile);
  }
  return wynik;
}

}  // namespace muravel
