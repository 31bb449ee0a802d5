/*
 * Averages channels, adds one sound into another and cuts spans to what a source holds. Reads clip
 * a span with `istniejacy`, while `z_cisza_dokola` keeps the length asked for and fills the gaps
 * with zeros.
 */
#include "audio/dzwiek.h"

#include <algorithm>
#include <new>

namespace muravel {

void zarezerwuj(std::vector<float>& probki, std::size_t spodziewanych) try {
  probki.reserve(spodziewanych);
} catch (const std::bad_alloc&) {
}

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

// The sound must have at least one channel, and the mix room for it from `od` on. Mono into
// stereo: channel 1 takes channel min(1, 0) = 0.
void domiksuj(Kanaly& miks, std::size_t od, WidokKanalow dzwiek, float gain) {
  for (std::size_t k = 0; k < miks.size(); ++k) {
    const auto dodaj = [&](std::span<const float> kanal, float glosnosc) {
      for (std::size_t i = 0; i < kanal.size(); ++i) miks[k][od + i] += glosnosc * kanal[i];
    };
    dodaj(dzwiek[std::min(k, dzwiek.size() - 1)], gain);
    if (miks.size() <= kanal_srodka && dzwiek.size() > kanal_srodka)
      dodaj(dzwiek[kanal_srodka], gain * srodek_w_stereo);
  }
}

ZrodloDzwieku::Odcinek ZrodloDzwieku::istniejacy(std::int64_t od, std::int64_t ile) const {
  // `od` is moved first and `ile` counts from there: of 100 frames, (-5, 10) gives frames 0 to 9
  // and (95, 10) gives the last 5.
  od = std::clamp<std::int64_t>(od, 0, ramek());
  return {od, std::clamp<std::int64_t>(ile, 0, ramek() - od)};
}

Kanaly z_cisza_dokola(ZrodloDzwieku& dzwiek, std::int64_t od, std::int64_t ile) {
  const std::int64_t pierwsza = std::clamp<std::int64_t>(od, 0, dzwiek.ramek());
  const std::int64_t za_ostatnia = std::clamp(od + ile, pierwsza, dzwiek.ramek());
  Kanaly kanaly = dzwiek.czytaj(pierwsza, za_ostatnia - pierwsza);
  if (za_ostatnia - pierwsza == ile) return kanaly;
  for (std::vector<float>& kanal : kanaly) {
    std::vector<float> pelny(ile);
    // With `od` = -5 and `ile` = 10, five frames go to positions 5 to 9. An empty channel is left
    // out, as `od` may lie past the end, where the offset would be negative.
    if (!kanal.empty()) std::ranges::copy(kanal, pelny.begin() + (pierwsza - od));
    kanal = std::move(pelny);
  }
  return kanaly;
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
