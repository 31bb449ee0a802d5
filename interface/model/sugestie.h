// Pieces that are hardly worth keeping: what the program proposes to remove.
#pragma once
#include <QString>

#include "interface/model/glosnosc.h"

namespace muravel::interfejs {

struct Sugestia {
  enum Powod { cisza, krotka_cisza, jednostajny_dzwiek };

  int indeks = 0;
  Powod powod = cisza;
  double sekundy = 0;  // of silence in the piece

  friend bool operator==(const Sugestia&, const Sugestia&) = default;
};

QString opis(const Sugestia& sugestia);  // why, for the user

class Sugestie {
 public:
  explicit Sugestie(const Nagranie& nagranie) : nagranie_(nagranie), glosnosc_(nagranie) {}

  // The piece nearest to one that can go, at most two away.
  std::optional<Sugestia> wPoblizu(const ListaFragmentow& segments, int przy) const;

  // What to select after a split into the pieces `lewy` and `lewy + 1`: one that can go, the
  // quieter one, or the left.
  struct PoPodziale {
    int indeks;
    Strona strona;
    std::optional<Sugestia> sugestia;
  };
  PoPodziale poPodziale(const ListaFragmentow& segments, int lewy) const;

  // Nothing unless hardly anything can be heard in it, and no word.
  std::optional<Sugestia> pewnaSugestiaUsuniecia(const ListaFragmentow& segments, int i) const;

 private:
  const Nagranie& nagranie_;
  Glosnosc glosnosc_;
};

}  // namespace muravel::interfejs
