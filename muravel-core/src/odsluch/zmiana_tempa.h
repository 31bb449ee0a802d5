// Faster or slower at the same pitch: overlapping frames are laid down evenly, each taken from
// where the sound best continues the one before.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "audio/dzwiek.h"

namespace muravel {

class ZmianaTempa {
 public:
  static constexpr std::int64_t krok_ramek = 512;

  // Begins at full level.
  ZmianaTempa(ZrodloDzwieku& dzwiek, std::int64_t pozycja, double tempo);

  std::int64_t pozycja() const;  // in the sound, of what comes next

  // The next `krok_ramek` frames; the sound moves on by `tempo` times as many.
  Kanaly dalej(ZrodloDzwieku& dzwiek, double tempo);

 private:
  double pozycja_;
  std::optional<std::int64_t> poprzednia_;            // where the frame before was taken from
  std::vector<std::array<float, krok_ramek>> ogony_;  // its second half, faded out; per channel
};

}  // namespace muravel
