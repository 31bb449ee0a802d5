// What the colours of the timeline tell: how sure the analysis was of the cuts beside each piece,
// and what the user did by hand. Colours are 0xAARRGGBB.
#pragma once
#include "interface/model/ciecia_modelu.h"

namespace muravel::interfejs {

class Kolory {
 public:
  Kolory(const Nagranie& nagranie, const Montaz& montaz, const CieciaModelu& ciecia)
      : nagranie_(nagranie), montaz_(montaz), ciecia_(ciecia) {}

  // Stands outside the source's order because the user put it there.
  bool czyPrzestawiony(int i) const;

  // Of the analysis's cut that the join before piece i still is. Next to inserted silence there is
  // none, but colours look past it.
  std::optional<double> pewnoscStyku(int i) const;
  std::optional<double> pewnoscKoloru(int i) const;
  std::optional<double> pewnoscKlipu(int i) const;  // the lower one of both its joins
  bool stykReczny(int i) const;

  static constexpr std::uint32_t reczny = 0xFFC04DFF, nieznany = 0xFF9BA5B4;  // nobody was sure
  std::uint32_t barwa(double pewnosc) const;
  // Of two that share a place the one that needs a look the most; 0: none.
  static std::uint32_t pilniejsza(std::uint32_t a, std::uint32_t b);

  std::uint32_t kolorKlipu(int i) const;
  std::optional<std::uint32_t> barwaStyku(int i) const;

  // The pieces worth a look, ascending: doubtful joins, and what the analysis wants reviewed.
  const std::vector<int>& flagged() const;

 private:
  struct Wyliczone {  // for one version of the edit
    std::uint64_t wersja = 0;
    std::vector<bool> przestawione;
    std::vector<std::optional<double>> styki;  // pewnoscKoloru before each piece, and at the end
    std::vector<std::uint32_t> kolory;
    std::vector<int> flagged;
  };
  const Wyliczone& wyliczone() const;
  std::optional<double> pewnoscMiedzy(int i, int j) const;
  std::optional<double> znajdzPewnosc(int i) const;
  std::vector<int> doPrzegladu() const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const CieciaModelu& ciecia_;
  mutable Wyliczone wyliczone_;
};

}  // namespace muravel::interfejs
