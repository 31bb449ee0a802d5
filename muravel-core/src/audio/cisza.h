// The pauses of a recording, found from short-time levels.
#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "wspolne/rekordy.h"

namespace muravel {

// Levels are measured in frames of `okno_ms`, one every `krok_ms`.
struct MiaraCiszy {
  double najkrotsza = 0.15;  // seconds
  double krok_ms = 5, okno_ms = 20;
  double margines = 25;  // dB that a pause lies below the loud parts
  // Where steady noise reaches near that margin, the speech band decides against the noise itself.
  bool mimo_szumu = true;
};

struct PoziomyRamek {
  std::vector<double> poziomy;  // dB; full scale is 0
  double odniesienie = 0;       // dB that the loud parts reach
  std::size_t krok = 0;         // samples from frame to frame
};
PoziomyRamek poziomy_ramek(std::span<const float> probki, std::uint32_t czestotliwosc,
                           const MiaraCiszy& miara = {});

// Finds the pauses of a recording that comes block by block.
class PomiarCiszy {
 public:
  explicit PomiarCiszy(std::uint32_t czestotliwosc, const MiaraCiszy& miara = {});
  ~PomiarCiszy();

  void dodaj(std::span<const float> probki);
  std::vector<Silence> cisze();  // when all has come

 private:
  struct Stan;
  std::unique_ptr<Stan> stan_;
};

}  // namespace muravel
