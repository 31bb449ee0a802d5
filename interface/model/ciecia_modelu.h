// The cuts that the analysis proposed, where slack and frames have put their edges: an edge of the
// edit that lies there is still the analysis's own. Positions are source samples.
#pragma once
#include "interface/model/montaz.h"

namespace muravel::interfejs {

class CieciaModelu {
 public:
  CieciaModelu(const Nagranie& nagranie, const Montaz& montaz)
      : nagranie_(nagranie), montaz_(montaz) {}

  bool empty() const { return aktualne().poKoncu.empty(); }
  // The confidence of the cut before which kept material ends here, or after which it begins here.
  std::optional<double> pewnoscPoKoncu(std::int64_t probka) const;
  std::optional<double> pewnoscPoPoczatku(std::int64_t probka) const;
  // Of the one cut that removed [od, to) and nothing else.
  std::optional<double> pewnoscWyrwy(std::int64_t od, std::int64_t to) const;
  bool krawedzModelu(std::int64_t probka) const { return aktualne().krawedzie.ma(probka); }

  // The pieces that the analysis kept.
  const std::vector<Seg>& fragmenty() const { return aktualne().fragmenty; }

  // A cut that an edit made in the analysis's manner: it gets a confidence too.
  struct Ciecie {
    std::int64_t koniec, poczatek;
    double pewnosc;
  };
  void dodaj(const std::vector<Ciecie>& ciecia);

  std::uint64_t wersja() const { return aktualne().wersja; }

 private:
  using Pewnosci = std::vector<std::pair<std::int64_t, double>>;  // ascending, each sample once
  struct Mapy {
    Pewnosci poKoncu, poPoczatku;
    std::vector<Seg> fragmenty;
    ZbiorProbek krawedzie;
    std::uint64_t wersja = 0, luz = 0;  // their own; of the slack that they were made for
    bool siatka = false;
  };
  const Mapy& aktualne() const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  std::vector<Ciecie> dodane_;
  mutable Mapy mapy_;
};

}  // namespace muravel::interfejs
