// Editing by the transcript: words are cut and come back, and so does what its markers stand for.
// Whoever changes the same ones back gets the edit that was there, to the sample.
// Each is one step to undo; what can't be done, or changes nothing, gives false and leaves none.
// The last of the material can't be removed in this way.
#pragma once
#include "interface/model/nozyczki.h"

namespace muravel::interfejs {

class EdycjaTekstem {
 public:
  EdycjaTekstem(const Nagranie& nagranie, const Montaz& montaz, const Granice& granice,
                CieciaModelu& ciecia, Transkrypcja& tekst, Historia& historia, Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        granice_(granice),
        ciecia_(ciecia),
        tekst_(tekst),
        historia_(historia),
        otoczenie_(otoczenie) {}

  // The kept ones among the words are cut, the removed ones come back. Indices include both ends.
  bool odwrocSlowa(int pierwsze, int ostatnie);

  // Gives back what a cut removed; removes a pause or an island. False too when the edit isn't any
  // more what the marker says.
  bool przywrocCiecie(const CiecieWTekscie& znacznik);
  double ileWroci(const CiecieWTekscie& ciecie) const;  // seconds

  // Exactly this range of source seconds is cut, or restored.
  enum class Zmiana { wytnij, przywroc };
  bool zmienCzas(Zmiana zmiana, double od, double to);

 private:
  // The edit as it will be; nothing of it shows before it is complete.
  struct Praca {
    StanMontazu stan;
    std::vector<CieciaModelu::Ciecie> ciecia;  // new ones between restored ranges
  };
  ZakresProbek ciete(int pierwsze, int ostatnie) const;
  void przywrocSlowa(Praca& praca, int pierwsze, int ostatnie) const;
  void przywrocKrotkie(StanMontazu& stan, int pierwsze, int ostatnie) const;
  bool cofnijSlady(StanMontazu& stan, const std::function<bool(const Slad&)>& ktore,
                   Okolica okolica) const;
  ZakresProbek miejsce(Transkrypcja::Slowa slowa, const Pokrycie& jest,
                       const std::function<std::int64_t(int)>& luz) const;  // beside a neighbour
  std::vector<ZakresProbek> mowa(Transkrypcja::Slowa slowa, const Pokrycie& jest,
                                 std::vector<CieciaModelu::Ciecie>& ciecia) const;
  std::optional<Praca> bezZnacznika(const CiecieWTekscie& znacznik) const;
  bool zatwierdz(Praca praca, std::optional<Slad> slad);  // what it was asked for

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Granice& granice_;
  CieciaModelu& ciecia_;
  Transkrypcja& tekst_;
  Historia& historia_;
  Otoczenie& otoczenie_;
  const Nozyczki nozyczki_{nagranie_, granice_, tekst_};
};

}  // namespace muravel::interfejs
