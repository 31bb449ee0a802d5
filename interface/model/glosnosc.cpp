/*
 * Judges loudness from the lowest and highest 8-bit values of each waveform peak. Levels are taken
 * relative to the recording's p90, which poziomOdniesienia works out on first use and keeps. For
 * the p90 and for the median of a piece, a histogram of 128 sizes takes the place of sorting.
 * czyJednostajny instead walks smoothed peaks at one edge and measures how much they vary.
 */
#include "interface/model/glosnosc.h"

#include <array>

#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

constexpr double cisza = 0.000001;  // what counts as silence where a level divides
constexpr int pelnaSkala = 127;

// The lowest value, -128, has the size 128; capping it keeps it a valid index of Rozklad and full
// scale at 1.
int wielkosc(std::int8_t lo, std::int8_t hi) {
  return std::min(std::max(std::abs(lo), std::abs(hi)), pelnaSkala);
}

using Rozklad = std::array<std::int64_t, pelnaSkala + 1>;  // how many peaks there are of each size

Rozklad rozklad(std::span<const std::int8_t> lo, std::span<const std::int8_t> hi) {
  // Neighbours are often alike: counting them apart doesn't wait for the sum before.
  std::array<std::array<std::uint32_t, pelnaSkala + 1>, 4> osobno{};
  const std::size_t ile = std::min(lo.size(), hi.size());
  for (std::size_t i = 0; i < ile; ++i)
    ++osobno[i % 4][static_cast<std::size_t>(wielkosc(lo[i], hi[i]))];
  Rozklad wynik{};
  for (const auto& czesc : osobno)
    for (std::size_t i = 0; i < wynik.size(); ++i) wynik[i] += czesc[i];
  return wynik;
}

// The size of the peak that `przed` others precede when all are sorted.
std::optional<int> wKolejnosci(const Rozklad& rozklad, std::int64_t przed) {
  // With three peaks of size 0 and two of size 5, `przed` = 3 gives 5: the running sum first
  // exceeds 3 there. Nothing comes back when there are no more than `przed` peaks.
  std::int64_t razem = 0;
  for (std::size_t i = 0; i < rozklad.size(); ++i)
    if ((razem += rozklad[i]) > przed) return static_cast<int>(i);
  return std::nullopt;
}

std::int64_t suma(const Rozklad& rozklad) {
  return std::accumulate(rozklad.begin(), rozklad.end(), std::int64_t{0});
}

// A run of loudness values, as it grows.
struct Ciag {
  int ile = 0;
  double srednia = 0, kwadraty = 0;  // the sum of squared distances from the mean

  // Updates mean and spread in one pass, without keeping the values; the second distance must use
  // the new mean. After 0.2 and 0.4 the mean is 0.3 and kwadraty 0.02.
  void dodaj(double x) {
    const double odchylenie = x - srednia;
    srednia += odchylenie / ++ile;
    kwadraty += odchylenie * (x - srednia);
  }
  // The standard deviation relative to the mean: for 0.2 and 0.4 it is 0.1 / 0.3 = 0.33, which
  // varies. Needs at least one value.
  bool zmienny() const { return std::sqrt(kwadraty / ile) / std::max(srednia, 0.000000001) > 0.22; }
};

}  // namespace

double p90Szczytow(std::span<const std::int8_t> lo, std::span<const std::int8_t> hi) {
  Rozklad szczyty = rozklad(lo, hi);
  szczyty[0] = 0;
  const std::int64_t ile = suma(szczyty);
  // A recording without any sound gets full scale as its reference, not a division by zero later.
  if (ile == 0) return 1;
  const auto przed = nasycona<std::int64_t>(static_cast<double>(ile - 1) * 0.9);
  return static_cast<double>(wKolejnosci(szczyty, przed).value_or(pelnaSkala)) / pelnaSkala;
}

// Nothing resets the value, so a Glosnosc belongs to one set of peaks.
double Glosnosc::poziomOdniesienia() const {
  const Analiza& a = nagranie_.analiza();
  if (!poziomOdniesienia_) poziomOdniesienia_ = p90Szczytow(a.lo, a.hi);
  return *poziomOdniesienia_;
}

std::optional<double> Glosnosc::wzglednyPoziom(const Seg& seg) const {
  const Analiza& a = nagranie_.analiza();
  if (seg.cisza || nagranie_.czas(seg.r1 - seg.r0) < 0.08 || a.peakStep == 0) return std::nullopt;
  const auto ile = static_cast<std::int64_t>(std::min(a.lo.size(), a.hi.size()));
  const std::int64_t od = std::max<std::int64_t>(seg.r0 / a.peakStep, 0);
  // One more, so that the peak in which r1 lies is included. With a peakStep of 256, samples 1000
  // to 5000 give the peaks 3 to 19.
  const std::int64_t to = std::min(seg.r1 / a.peakStep + 1, ile);
  if (od >= to) return std::nullopt;
  const Rozklad szczyty =
      rozklad({a.lo.begin() + od, a.lo.begin() + to}, {a.hi.begin() + od, a.hi.begin() + to});
  // The lower median: of 4 peaks one precedes it, of 17 eight do. There is at least one peak here,
  // so a value is always found. Unlike in the p90, silent peaks count.
  const double mediana = static_cast<double>(*wKolejnosci(szczyty, (to - od - 1) / 2)) / pelnaSkala;
  // Both floors keep zero out of the division and the logarithm. Half the reference gives about -6
  // dB.
  return 20 * std::log10(std::max(mediana, cisza) / std::max(poziomOdniesienia(), cisza));
}

bool Glosnosc::czyJednostajny(const Seg& seg, Strona strona) const {
  const Analiza& a = nagranie_.analiza();
  const double trwa = nagranie_.czas(seg.r1 - seg.r0);
  if (seg.cisza || a.peakStep == 0 || trwa < 0.15) return false;
  const double naSekunde = static_cast<double>(a.sampleRate) / a.peakStep;
  const double ile = std::min(trwa, 1.2);
  // At most 1.2 s next to the chosen edge are looked at.
  const double start =
      strona == Strona::koniec ? nagranie_.czas(seg.r1) - ile : nagranie_.czas(seg.r0);

  const auto od = std::max(nasycona<std::int64_t>(std::floor(start * naSekunde)), std::int64_t{0});
  const auto to = std::min(nasycona<std::int64_t>(std::floor((start + ile) * naSekunde)) + 1,
                           static_cast<std::int64_t>(std::min(a.lo.size(), a.hi.size())));
  if (to - od < static_cast<std::int64_t>(naSekunde * 0.15)) return false;

  const auto okno = std::max<std::int64_t>(std::llround(naSekunde * 0.05), 1);
  // A run needs two peaks at least, as a single one can't vary. At 100 peaks a second the window
  // is 5 peaks and the shortest run 10.
  const auto najkrotszy = std::max<std::int64_t>(std::llround(naSekunde * 0.1), 2);
  const double prog = std::max(poziomOdniesienia(), cisza) * 0.1;  // 20 dB below the reference

  const auto szczyt = [&](std::int64_t i) {
    return wielkosc(a.lo[static_cast<std::size_t>(i)], a.hi[static_cast<std::size_t>(i)]);
  };
  std::int64_t dzwieku = 0;
  bool zmienny = false;
  Ciag ciag;
  // Ends a run of sound. A short one is dropped without being judged; a single varying one is
  // enough for the whole answer to be no.
  const auto zakoncz = [&] {
    if (ciag.ile >= najkrotszy) {
      dzwieku += ciag.ile;
      zmienny |= ciag.zmienny();
    }
    ciag = {};
  };
  std::int64_t wOknie = 0;  // a running mean over `okno` peaks smooths them
  for (std::int64_t i = od; i < to; ++i) {
    wOknie += szczyt(i);
    if (i - od >= okno) wOknie -= szczyt(i - okno);
    // Until the window has filled, the sum is divided by the peaks it holds so far.
    const double poziom =
        static_cast<double>(wOknie) / static_cast<double>(std::min(i - od + 1, okno)) / pelnaSkala;
    if (poziom >= prog)
      ciag.dodaj(poziom);
    else
      zakoncz();
  }
  // Sound that lasts to the end of the range meets no quiet peak, so its run is closed here.
  zakoncz();
  return !zmienny && dzwieku > 0 && static_cast<double>(dzwieku) >= naSekunde * 0.15;
}

}  // namespace muravel::interfejs
