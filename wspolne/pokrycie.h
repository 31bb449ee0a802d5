// The samples that something takes up, such as the material that an edit keeps: ordered ranges with
// a gap between every two.
#pragma once
#include <span>

#include "wspolne/pozycje.h"
#include "wspolne/rekordy.h"

namespace muravel {

class Pokrycie {
 public:
  Pokrycie() = default;
  explicit Pokrycie(std::vector<ZakresProbek> zakresy) : zakresy_(scalone(std::move(zakresy))) {}
  explicit Pokrycie(std::span<const Seg> fragmenty);

  std::int64_t ile(ZakresProbek zakres) const;                   // samples
  std::vector<ZakresProbek> pokryte(ZakresProbek zakres) const;  // what of it is there
  std::vector<ZakresProbek> braki(ZakresProbek zakres) const;    // what of it isn't
  const std::vector<ZakresProbek>& zakresy() const { return zakresy_; }

 private:
  std::vector<ZakresProbek> zakresy_;
};

}  // namespace muravel
