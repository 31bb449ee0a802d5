/*
 * Converts between edited and source time by a running sum of samples, built once with the list:
 * pieces of 100 and 50 samples give 0, 100, 150. Positions are taken from that sum and only then
 * become seconds, so rounding doesn't add up over many pieces.
 */
#include "interface/model/lista_fragmentow.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace muravel::interfejs {

// One count for all callers, starting at 1, so a list built again from the same pieces still gets
// a version of its own.
std::uint64_t nowaWersja() {
  static std::uint64_t ostatnia = 0;
  return ++ostatnia;
}

ListaFragmentow::ListaFragmentow(std::vector<Seg> fragmenty, std::uint32_t sampleRate) {
  std::vector<std::int64_t> narastajaco{0};
  narastajaco.reserve(fragmenty.size() + 1);
  for (const Seg& seg : fragmenty) narastajaco.push_back(narastajaco.back() + seg.r1 - seg.r0);
  dane_ = std::make_shared<const Dane>(
      Dane{std::move(fragmenty), std::move(narastajaco), sampleRate, nowaWersja()});
}

double ListaFragmentow::sekundy(std::int64_t probek) const {
  return static_cast<double>(probek) / dane_->sampleRate;
}

int ListaFragmentow::fragmentDo(double x) const {
  const auto konce = std::next(dane_->narastajaco.begin());
  // Skips the ends that aren't after x. With ends at 1 s and 2 s, x = 1 gives piece 1 and x = 2
  // gives size().
  const auto pierwszy = std::partition_point(
      konce, dane_->narastajaco.end(), [&](std::int64_t koniec) { return !(x < sekundy(koniec)); });
  return static_cast<int>(pierwszy - konce);
}

std::optional<int> ListaFragmentow::klipPod(double x) const {
  if (empty()) return std::nullopt;
  return std::min(fragmentDo(x), size() - 1);
}

double ListaFragmentow::startKlipu(int i) const {
  return sekundy(dane_->narastajaco[static_cast<std::size_t>(std::clamp(i, 0, size()))]);
}

double ListaFragmentow::dlugoscKlipu(int i) const {
  if (!ma(i)) return std::numeric_limits<double>::infinity();
  return sekundy((*this)[i].r1 - (*this)[i].r0);
}

Strona ListaFragmentow::najblizszaStrona(int i, double x) const {
  return x < startKlipu(i) + dlugoscKlipu(i) / 2 && ma(i) ? Strona::poczatek : Strona::koniec;
}

std::optional<double> ListaFragmentow::rawTime(double x) const {
  const int i = fragmentDo(x);
  if (i == size() || (*this)[i].cisza) return std::nullopt;
  const double probka =
      static_cast<double>((*this)[i].r0) + (x - startKlipu(i)) * dane_->sampleRate;
  return probka / dane_->sampleRate;
}

double ListaFragmentow::editedTime(std::int64_t probka, double przy) const {
  std::optional<double> slychac;
  double krawedz = 0;
  std::int64_t odleglosc = std::numeric_limits<std::int64_t>::max();
  for (int i = 0; i < size(); ++i) {
    const auto& [r0, r1, cisza] = (*this)[i];
    if (cisza) continue;
    const std::int64_t poczatek = dane_->narastajaco[static_cast<std::size_t>(i)];
    // Both edges count as inside, so a sample where one piece ends and another begins can have two
    // places; `przy` decides.
    if (probka >= r0 && probka <= r1) {
      const double tu = sekundy(probka + poczatek - r0);
      if (!slychac || std::abs(tu - przy) < std::abs(*slychac - przy)) slychac = tu;
    } else if (const std::int64_t d = std::max(r0 - probka, probka - r1); d < odleglosc) {
      // Sample 130, cut from between 0..100 and 200..300, is 30 from the first and 70 from the
      // second, so it lands at the first one's end.
      odleglosc = d;
      krawedz = probka < r0 ? startKlipu(i) : startKlipu(i + 1);
    }
  }
  return slychac.value_or(krawedz);
}

}  // namespace muravel::interfejs
