// Ten minutes of noise for benches that read a recording.
#pragma once
#include <fmt/format.h>

#include "audio/wav.h"
#include "katalog_probny.h"

namespace muravel {

inline std::vector<float> szum(std::size_t probek) {
  std::vector<float> wynik(probek);
  std::uint32_t stan = 1;
  for (float& probka : wynik) {
    stan = stan * 1664525 + 1013904223;
    probka = stan * 0x1p-32F - 0.5F;
  }
  return wynik;
}

// A WAV file, made on first use and gone with the program.
inline std::string plik_szumu(std::size_t kanalow, std::uint32_t czestotliwosc,
                              FormatProbek format = FormatProbek::zmiennoprzecinkowe32) {
  static const KatalogProbny katalog;
  const auto plik = katalog / fmt::format("{}-{}-{}.wav", kanalow, czestotliwosc, int(format));
  if (!std::filesystem::exists(plik))
    zapisz_wav(Dzwiek{Kanaly(kanalow, szum(czestotliwosc * 600)), czestotliwosc}, format, plik);
  return plik.string();
}

}  // namespace muravel
