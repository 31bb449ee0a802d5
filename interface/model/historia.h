// How every edit happens, and the way back.
//
//   StanMontazu nowy = montaz.stan();
//   nowy.segments.zmien(...);     // who finds that the edit can't be done returns here
//   historia.zmien(std::move(nowy));
//
// `zmien` makes the present state the next one to undo, puts the new one in its place, keeps the
// playhead on its material, looks for something to suggest, and tells the player, the saving and
// the listeners.
#pragma once
#include <functional>

#include "interface/model/wybor.h"

namespace muravel::interfejs {

// What the user did since the project was opened; saved with it.
struct Liczniki {
  int ruchyGranic = 0, usunieteKlipy = 0, podzialy = 0, usunieteCiecia = 0, cofniecia = 0;
};

class Historia {
 public:
  static constexpr std::size_t najwiecej = 200;  // states to undo

  Historia(Montaz& montaz, Glowica& glowica, Widok& widok, Wybor& wybor, Otoczenie& otoczenie)
      : montaz_(montaz), glowica_(glowica), widok_(widok), wybor_(wybor), otoczenie_(otoczenie) {}

  enum class Glowa { na_materiale, w_miejscu };
  void zmien(StanMontazu nowy, Glowa glowa = Glowa::na_materiale);
  void zmienKamery(PlanUjec nowe);   // the pieces stay, and so do selection and suggestions
  void przyjmij(StanMontazu cudzy);  // somebody else's; what was selected stays it, or goes

  // A gesture makes one step of many: `snapshot` once, `krok` at every move, then `poZmianie`, or
  // `odwolaj`, which leaves the edit as it was. Another edit, undo or redo ends it earlier: what
  // moves then does nothing more.
  void snapshot();
  void krok(StanMontazu nowy);
  void poZmianie();
  void odwolaj();
  bool przesuwanie() const { return przesuwanie_; }  // between the first `krok` and `poZmianie`
  bool wGescie() const { return otwarty_; }

  // Many edits as one step. Whatever they are, the states before them stay.
  void jednymKrokiem(const std::function<void()>& edycje);

  void undo();
  void redo();
  bool mozeCofnac() const { return !stosy_.cofania.empty(); }
  bool mozePonowic() const { return !stosy_.ponowien.empty(); }

  // Self-tests put the history back as it was.
  struct Stosy {
    std::vector<StanMontazu> cofania, ponowien;  // the newest last
    bool edytowano = false;                      // only then the program makes suggestions
  };
  const Stosy& stosy() const { return stosy_; }
  void ustawStosy(Stosy stosy) { stosy_ = std::move(stosy); }

  Liczniki liczniki;

 private:
  void przywroc(StanMontazu stan);
  void podmien(StanMontazu stan, std::optional<double> material);
  void zakonczKrok();

  Montaz& montaz_;
  Glowica& glowica_;
  Widok& widok_;
  Wybor& wybor_;
  Otoczenie& otoczenie_;
  Stosy stosy_;
  bool otwarty_ = false;  // the newest state to undo isn't followed by a complete edit yet
  bool przesuwanie_ = false;
  std::optional<double> material_;  // under the playhead when the gesture began
};

}  // namespace muravel::interfejs
