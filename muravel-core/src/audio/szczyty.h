// What a waveform is drawn from: the lowest and the highest sample of every few milliseconds.
#pragma once
#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

namespace muravel {

struct SzczytyFali {
  std::vector<std::int8_t> lo, hi;  // full scale is ±127
  std::uint64_t probek_na_szczyt = 0;
  std::uint32_t czestotliwosc = 0;

  void dolacz(const SzczytyFali& nastepne) {
    lo.insert(lo.end(), nastepne.lo.begin(), nastepne.lo.end());
    hi.insert(hi.end(), nastepne.hi.begin(), nastepne.hi.end());
  }

  friend bool operator==(const SzczytyFali&, const SzczytyFali&) = default;
};

// The peaks of a WAV file, kept in a file beside it for as long as it doesn't change.
SzczytyFali szczyty_pliku(const std::filesystem::path& wav, std::uint64_t na_sekunde);

// The same without the file beside it.
SzczytyFali policz_szczyty(const std::filesystem::path& wav, std::uint64_t na_sekunde);

// Of samples in memory, drawn so many times as tall. A last group that isn't full has no peak.
SzczytyFali szczyty_bloku(std::span<const float> mono, std::uint32_t czestotliwosc,
                          std::uint64_t na_sekunde, float skala = 1);

}  // namespace muravel
