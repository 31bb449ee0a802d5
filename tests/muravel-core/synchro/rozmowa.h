// Sound that can be lined up: syllables of changing colour at irregular times.
#pragma once
#include <cmath>
#include <cstdint>
#include <numbers>
#include <random>
#include <vector>

namespace muravel {

inline std::vector<float> szum_tla(double sekund, float glosnosc, std::uint32_t ziarno) {
  std::mt19937 los(ziarno);
  std::uniform_real_distribution<float> probka(-glosnosc, glosnosc);
  std::vector<float> wynik(std::size_t(sekund * 16000));
  for (float& p : wynik) p = probka(los);
  return wynik;
}

inline std::vector<float> rozmowa(double sekund, std::uint32_t ziarno = 1) {
  std::mt19937 los(ziarno);
  const auto losowa = [&](double od, double do_) {
    return std::uniform_real_distribution(od, do_)(los);
  };
  std::vector<float> wynik = szum_tla(sekund, 0.001F, ziarno);
  for (double kiedy = 0.1; kiedy < sekund - 0.3; kiedy += losowa(0.12, 0.7)) {
    const double krok = 2 * std::numbers::pi * losowa(200, 4000) / 16000, opadanie = losowa(20, 60);
    double x1 = 0, x2 = 0;
    for (std::size_t i = 0; i < 3200; ++i) {  // noise through a resonance
      const double x = losowa(-1, 1) * std::exp(-opadanie * double(i) / 16000) +
                       1.96 * std::cos(krok) * x1 - 0.9604 * x2;
      x2 = x1;
      x1 = x;
      wynik[std::size_t(kiedy * 16000) + i] += float(0.02 * x);
    }
  }
  return wynik;
}

// What a second microphone records of it from `od` to `do_`: quieter, with noise of its own.
inline std::vector<float> inny_mikrofon(const std::vector<float>& dzwiek, double od, double do_) {
  std::vector<float> wynik = szum_tla(do_ - od, 0.004F, 7 + std::uint32_t(od * 100));
  const auto pierwsza = std::size_t(od * 16000);
  for (std::size_t i = 0; i < wynik.size(); ++i) wynik[i] += 0.3F * dzwiek[pierwsza + i];
  return wynik;
}

}  // namespace muravel
