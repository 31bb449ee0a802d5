// Where the frames of a video lie among the samples of its sound.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "wspolne/rekordy.h"

namespace muravel {

struct Ulamek {
  std::int64_t licznik = 0, mianownik = 1;

  double wartosc() const { return static_cast<double>(licznik) / static_cast<double>(mianownik); }
  friend bool operator==(const Ulamek&, const Ulamek&) = default;
};

// Frames per second, exactly: 29.97 is 30000/1001, anything unusual the nearest whole number.
Ulamek dokladne_klatki(double klatek_na_sekunde);

struct SiatkaKlatek {
  Ulamek klatek_na_sekunde;
  std::uint64_t czestotliwosc = 0;  // samples per second

  std::int64_t poczatek(std::int64_t numer) const;  // the sample nearest to a frame's start
  double probek_na_klatke() const;
  friend bool operator==(const SiatkaKlatek&, const SiatkaKlatek&) = default;
};

// Nothing when either rate is 0 or less.
std::optional<SiatkaKlatek> czas_klatki(double klatek_na_sekunde, std::uint64_t czestotliwosc);

// The frame that holds a sample.
std::int64_t indeks_klatki(const SiatkaKlatek& siatka, std::int64_t probka);

// The start of a frame that is nearest to a sample.
std::int64_t na_klatke(const SiatkaKlatek& siatka, std::int64_t probka);

// A length in whole frames, at least one; both in samples.
std::int64_t dosun_dlugosc(const SiatkaKlatek& siatka, std::int64_t dlugosc);

// Both ends of every range moved to the nearest start of a frame. A range that would vanish, or
// any without a grid, stays as it is.
std::vector<ParaProbek> zakresy_na_klatki(const std::optional<SiatkaKlatek>& siatka,
                                          std::span<const ParaProbek> zakresy);

}  // namespace muravel
