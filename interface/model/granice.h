// The edges of pieces, and the places where a cut sounds clean: the core's anchors.
#pragma once
#include <QString>

#include "interface/model/ciecia_modelu.h"
#include "interface/model/historia.h"
#include "interface/model/widok.h"

namespace muravel::interfejs {

// An anchor for the user: "end of “Hello,”".
QString etykieta(const Kotwica& kotwica);

class Granice {
 public:
  Granice(const Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica,
          const Widok& widok, const CieciaModelu& ciecia, Wybor& wybor, Historia& historia,
          Otoczenie& otoczenie)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        widok_(widok),
        ciecia_(ciecia),
        wybor_(wybor),
        historia_(historia),
        otoczenie_(otoczenie) {}

  double boundary(int i, Strona strona) const;  // source seconds
  // How far an edge may go: to the material that other pieces use, and to the piece's other edge.
  ParaProbek limits(int i, Strona strona) const;

  // A drag: Historia::snapshot, `move` for each motion, then `zakonczPrzesuwanie`, also when it is
  // broken off. The time is in source seconds.
  void move(int i, Strona strona, double czas);
  void zakonczPrzesuwanie();

  // One edit: an edge of the selection goes to the next anchor.
  using Kierunek = Wybor::Kierunek;
  bool stepBoundary(Strona strona, Kierunek kierunek);
  std::optional<Kotwica> nextRung(int i, Strona strona, Kierunek kierunek) const;
  QString cueKotwicy(const Kotwica& kotwica) const;  // "Hello w…"; empty for mere sound

  bool przyciaganie() const { return przyciaganie_; }
  void ustawPrzyciaganie(bool wlaczone);

  struct Przyciagane {
    double okno;                         // seconds to both sides
    std::optional<double> glowica = {};  // source seconds of the playhead, which wins over anchors
    double skok = 0;                     // seconds that the edge has come already
    std::optional<Strona> strona = {};
  };
  double snapped(double czas, const Przyciagane& jak) const;  // source seconds

  // Where the blade cuts for a pointer at edited time x, so many pixels from the playhead.
  struct Ostrze {
    bool naGlowicy;
    double x;
  };
  Ostrze ostrzeNa(double x, double odGlowicy) const;

  // A moved edge is the user's own, unless it lies where the analysis had one.
  void przepiszAutorstwo(ZbiorProbek& reczne, std::int64_t skad, std::int64_t dokad) const;

 private:
  std::optional<StanMontazu> przesuniety(int i, Strona strona, double czas) const;

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Glowica& glowica_;
  const Widok& widok_;
  const CieciaModelu& ciecia_;
  Wybor& wybor_;
  Historia& historia_;
  Otoczenie& otoczenie_;
  bool przyciaganie_ = true;
};

}  // namespace muravel::interfejs
