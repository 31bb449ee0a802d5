// Cuts samples out of an edit and brings them back. On a film all ranges are moved to its frames.
#pragma once
#include "interface/model/granice.h"
#include "interface/model/tekst.h"

namespace muravel::interfejs {

class Nozyczki {
 public:
  Nozyczki(const Nagranie& nagranie, const Granice& granice, const Transkrypcja& tekst)
      : nagranie_(nagranie), granice_(granice), tekst_(tekst) {}

  // With what is left between cuts and nobody would miss. The last of the material stays.
  void wytnij(StanMontazu& stan, std::vector<ZakresProbek> zakresy) const;
  // Goes to the pieces that it continues; what is there already stays as it is.
  void przywroc(StanMontazu& stan, std::vector<ZakresProbek> zakresy) const;

  // The frames of a range; at least one, unless the range is empty.
  ZakresProbek klatki(ZakresProbek zakres) const;

 private:
  bool slychac(const Seg& reszta, const Pokrycie& zostaje) const;

  const Nagranie& nagranie_;
  const Granice& granice_;
  const Transkrypcja& tekst_;
};

}  // namespace muravel::interfejs
