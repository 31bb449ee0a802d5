// The cut model judges a recording frame by frame: for each one the probability that it stays.
// Here such a list becomes a mask of kept frames, and the mask its runs.
#pragma once
#include <span>

#include "wspolne/pozycje.h"
#include "wspolne/rekordy.h"

namespace muravel {

// Where the model's frames lie in time.
class SiatkaRamek {
 public:
  // Samples of the 16 kHz sound in one frame; never 0.
  explicit SiatkaRamek(std::uint64_t krok) : krok_(krok) {}

  std::uint64_t krok() const { return krok_; }
  double ramek_na_sekunde() const { return 16000.0 / static_cast<double>(krok_); }
  double sekund_na_ramke() const { return static_cast<double>(krok_) / 16000.0; }
  // When a frame begins, in seconds.
  double czas(Ramka ramka) const {
    return static_cast<double>(ramka.nr) * static_cast<double>(krok_) / 16000.0;
  }

  // The frame that a moment lies in; before the recording it is the first one.
  Ramka ramka(double sekundy) const;
  // How many frames a duration takes, at least one.
  std::int64_t ile_ramek(double sekundy) const;
  // The frames of a stretch of time in a recording of `wszystkich` frames.
  ZakresRamek zakres(double od_sekundy, double do_sekundy, std::size_t wszystkich) const;

 private:
  std::uint64_t krok_;
};

struct ParametryCiec {
  std::int64_t najkrotsza_przerwa;  // frames; a shorter pause is kept
  std::int64_t najkrotszy_bieg;     // frames; a shorter island of kept ones is removed
  float prog = 0.45f;               // from this probability a frame is kept
};

ParametryCiec parametry_ciec(SiatkaRamek siatka);

// One value per frame: 1 is kept, 0 removed.
using Maska = std::vector<std::uint8_t>;

// Threshold, then a majority vote among neighbours, then `wygladz_maske`.
Maska maska_progowa(SiatkaRamek siatka, std::span<const float> prob,
                    const ParametryCiec& parametry);

// Closes pauses that are too short, then removes kept runs that are still too short.
void wygladz_maske(Maska& maska, const ParametryCiec& parametry);

// The runs of one value, in order.
std::vector<ZakresRamek> biegi(std::span<const std::uint8_t> maska, std::uint8_t wartosc);

// Runs of speech inside a part of a recording, found with a threshold of the caller's own.
struct SzukanieMowy {
  ZakresProbek gdzie;
  std::uint64_t czestotliwosc;  // of the recording, samples per second
  double prog;
  double najkrotszy_bieg;  // seconds
};
std::vector<Bieg> biegi_mowy(SiatkaRamek siatka, std::span<const float> prob,
                             const SzukanieMowy& szukanie);

}  // namespace muravel
