// Editing by the transcript: words are cut and come back, and so does what its markers stand for.
// Whoever changes the same ones back gets the edit that was there, to the sample.
// Each is one step to undo; what can't be done, or changes nothing, gives false and leaves none.
// The last of the material can't be removed in this way.
#pragma once
#include "interface/model/granice.h"
#include "interface/model/przywracanie.h"
#include "interface/model/tekst.h"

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
  bool przywrocCiecie(CiecieWTekscie znacznik);

  // Exactly this range of source seconds is cut, or restored.
  enum class Zmiana { wytnij, przywroc };
  bool zmienCzas(Zmiana zmiana, double od, double to);

 private:
  class Praca;
  bool zatwierdz(Praca praca, std::optional<Slad> slad);  // what it was asked for
  ZakresProbek ciete(int pierwsze, int ostatnie) const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Granice& granice_;
  CieciaModelu& ciecia_;
  Transkrypcja& tekst_;
  Historia& historia_;
  Otoczenie& otoczenie_;
};

}  // namespace muravel::interfejs
