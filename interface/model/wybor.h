// What is selected on the timeline. There always is a current piece, `selection`, and one of its
// sides: the panel, the keys and the delete key work on them.
#pragma once
#include <set>

#include "interface/model/glowica.h"
#include "interface/model/sugestie.h"

namespace muravel::interfejs {

class Wybor {
 public:
  Wybor(const Nagranie& nagranie, const Montaz& montaz, Glowica& glowica, Otoczenie& otoczenie)
      : sugestie_(nagranie), montaz_(montaz), glowica_(glowica), otoczenie_(otoczenie) {}

  std::optional<int> selection() const;
  Strona activeSide() const;
  std::vector<int> zaznaczone() const;  // what a deletion takes, ascending
  const std::set<int>& wielo() const { return wielo_; }
  std::optional<int> wybrany() const { return wybrany_; }

  // The piece that the program proposes to remove; it is selected while it is proposed.
  const std::optional<Sugestia>& sugestia() const { return sugestia_; }

  // --- What the user does. Each tells the listeners.
  void selectClip(int i, std::optional<double> nearEdited = {});  // with the half that was clicked
  void selectClip(int i, Strona strona);                          // an edge is taken: holds
  void przelacz(int i);                                           // Ctrl-click
  void zaznaczDo(int i);                                          // Shift-click
  void wyczyscWielo();
  void ustawStrone(Strona strona);
  bool anulujSugestie();         // Esc; false: there was none
  void ustawPlayhead(double x);  // to a frame of the edit; nothing stays selected

  // --- What edits do. Nobody is told yet.
  void wybierz(std::optional<int> i) { wybrany_ = i; }
  void ustawWielo(std::set<int> wielo) { wielo_ = std::move(wielo); }
  // Selects a piece until playback has left the one where it is now.
  void trzymaj(int i, Strona strona);
  void pusc() { trzymane_.reset(); }
  void zaproponuj(std::optional<Sugestia> sugestia) { sugestia_ = std::move(sugestia); }
  void zaproponujWPoblizu();  // looks for something to remove near the selection
  void poPodziale(int lewy);  // which of the two new pieces to select
  void dopasuj();             // to the edit as it is now
  bool pusciZaGlowica();      // playback moved on; tells whether anything was let go

 private:
  struct Trzymane {
    int indeks;
    std::optional<int> podGlowica;  // the piece at the playhead when the hold began
    Strona strona;
  };

  const Sugestie sugestie_;
  const Montaz& montaz_;
  Glowica& glowica_;
  Otoczenie& otoczenie_;

  std::optional<int> wybrany_;  // the last one clicked; counts while the edit stands still
  Strona strona_ = Strona::poczatek;
  std::set<int> wielo_;  // several at once, else empty
  std::optional<Trzymane> trzymane_;
  std::optional<Sugestia> sugestia_;
};

}  // namespace muravel::interfejs
