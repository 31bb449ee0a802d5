/*
 * Converts between sample positions and frame numbers in whole-number arithmetic, so rounding
 * never adds up from frame to frame. czas_klatki builds the grid and refuses unusable rates; the
 * other functions divide by those rates without checking them. Snapping goes from a sample to a
 * frame number in najblizsza and back to a sample in poczatek.
 */
#include "wspolne/siatka_klatek.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

using Szeroka = __int128;  // positions times rates outgrow 64 bits

std::int64_t zwezona(Szeroka x) {
  using Granice = std::numeric_limits<std::int64_t>;
  // Clamped before the cast, which would otherwise keep just the low 64 bits.
  return static_cast<std::int64_t>(std::clamp<Szeroka>(x, Granice::min(), Granice::max()));
}

// How far apart frames start, in samples × klatek_na_sekunde.licznik.
Szeroka odstep(const SiatkaKlatek& siatka) {
  return static_cast<Szeroka>(siatka.czestotliwosc) * siatka.klatek_na_sekunde.mianownik;
}

// The number of the frame that starts nearest to a sample.
std::int64_t najblizsza(const SiatkaKlatek& siatka, std::int64_t probka) {
  const Szeroka m = odstep(siatka);
  return zwezona((static_cast<Szeroka>(probka) * siatka.klatek_na_sekunde.licznik + m / 2) / m);
}

}  // namespace

Ulamek dokladne_klatki(double klatek_na_sekunde) {
  struct Tempo {
    double okolo;
    std::int64_t calkowite;
  };
  for (const auto& [okolo, calkowite] :
       {Tempo{23.976, 24}, {29.97, 30}, {47.952, 48}, {59.94, 60}, {119.88, 120}}) {
    // The tolerance keeps neighbours apart: 23.98 is 0.004 from 23.976 and gives 24000/1001, while
    // 24 is 0.024 away and matches nothing here.
    if (std::abs(klatek_na_sekunde - okolo) <= 0.01) return {calkowite * 1000, 1001};
  }
  // At least 1, because poczatek divides by this numerator.
  return {std::max<std::int64_t>(najblizsza_calkowita(klatek_na_sekunde), 1), 1};
}

std::int64_t SiatkaKlatek::poczatek(std::int64_t numer) const {
  const std::int64_t n = klatek_na_sekunde.licznik;
  // Adding n / 2 rounds to nearest: at 48000 Hz and 30000/1001, frame 1 falls at 1601.6 and starts
  // at 1602, frame 2 at 3203.2 and starts at 3203.
  return zwezona((numer * odstep(*this) + n / 2) / n);
}

double SiatkaKlatek::probek_na_klatke() const {
  return static_cast<double>(czestotliwosc) * static_cast<double>(klatek_na_sekunde.mianownik) /
         static_cast<double>(klatek_na_sekunde.licznik);
}

std::optional<SiatkaKlatek> czas_klatki(double klatek_na_sekunde, std::uint64_t czestotliwosc) {
  // Written as a negation so that NaN is refused too.
  if (czestotliwosc == 0 || !(klatek_na_sekunde > 0)) return std::nullopt;
  return SiatkaKlatek{dokladne_klatki(klatek_na_sekunde), czestotliwosc};
}

// The largest k with poczatek(k) <= probka, solved for k.
std::int64_t indeks_klatki(const SiatkaKlatek& siatka, std::int64_t probka) {
  const std::int64_t n = siatka.klatek_na_sekunde.licznik;
  const Szeroka koniec = (static_cast<Szeroka>(std::max<std::int64_t>(probka, 0)) + 1) * n;
  // poczatek(k) <= probka means k * odstep + n / 2 < (probka + 1) * n. At 48000 Hz and 30000/1001,
  // sample 1601 gives 0 and 1602 gives 1, matching the rounded start.
  return zwezona((koniec - n / 2 - 1) / odstep(siatka));
}

std::int64_t na_klatke(const SiatkaKlatek& siatka, std::int64_t probka) {
  return probka <= 0 ? 0 : siatka.poczatek(najblizsza(siatka, probka));
}

std::int64_t dosun_dlugosc(const SiatkaKlatek& siatka, std::int64_t dlugosc) {
  return siatka.poczatek(std::max<std::int64_t>(najblizsza(siatka, dlugosc), 1));
}

std::vector<ParaProbek> zakresy_na_klatki(const std::optional<SiatkaKlatek>& siatka,
                                          std::span<const ParaProbek> zakresy) {
  std::vector<ParaProbek> wynik(zakresy.begin(), zakresy.end());
  if (!siatka) return wynik;
  for (ParaProbek& zakres : wynik) {
    const ParaProbek nowy{na_klatke(*siatka, zakres.pierwsza), na_klatke(*siatka, zakres.druga)};
    // Ends are moved independently, so ranges that touch still touch if both are moved.
    if (nowy.pierwsza < nowy.druga) zakres = nowy;
  }
  return wynik;
}

}  // namespace muravel
