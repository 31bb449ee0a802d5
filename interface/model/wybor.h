// What is selected on the timeline. There is a current piece, `selection`, and one of its sides:
// the panel, the keys and the delete key work on them.
#pragma once
#include <functional>
#include <set>

#include "interface/model/kolory.h"
#include "interface/model/sugestie.h"
#include "interface/model/widok.h"

namespace muravel::interfejs {

class Wybor {
 public:
  Wybor(const Nagranie& nagranie, const Montaz& montaz, const Kolory& kolory, Glowica& glowica,
        Widok& widok, Otoczenie& otoczenie)
      : sugestie_(nagranie),
        montaz_(montaz),
        kolory_(kolory),
        glowica_(glowica),
        widok_(widok),
        otoczenie_(otoczenie) {}

  std::optional<int> selection() const;
  Strona activeSide() const;
  std::optional<int> aktywnyStyk() const;  // at that side: the number of the piece behind it
  std::vector<int> zaznaczone() const;     // what a deletion takes, ascending
  const std::set<int>& wielo() const { return wielo_; }
  std::optional<int> wybrany() const { return wybrany_; }

  // The piece that the program proposes to remove; it is selected while it is proposed.
  const std::optional<Sugestia>& sugestia() const { return sugestia_; }

  // Stretches of picture on the camera lanes, in source seconds. With any of them no piece is
  // selected by a click.
  const std::vector<Zasieg>& obraz() const { return obraz_; }
  void ustawObraz(std::vector<Zasieg> obraz);

  // --- What the user does. Each tells the listeners.
  void selectClip(int i, std::optional<double> nearEdited = {});  // with the half that was clicked
  void selectClip(int i, Strona strona);                          // an edge is taken: holds
  void przelacz(int i);                                           // Ctrl-click
  void zaznaczDo(int i);                                          // Shift-click
  void zaznaczBlok(int od, int ile);
  void wyczyscWielo();
  void ustawStrone(Strona strona);
  bool anulujSugestie();         // Esc; false: there was none
  void ustawPlayhead(double x);  // to a frame of the edit; nothing stays selected
  void przewin(double x);        // the same, but the piece there is

  enum class Kierunek { wstecz, dalej };
  void step(Kierunek kierunek);       // to just before the next join worth a look, round and round
  void stepKazde(Kierunek kierunek);  // before the next join, up to the last

  // --- What edits do. Nobody is told yet.
  void wybierz(std::optional<int> i);
  void wybierz(int i, Strona strona);
  void ustawWielo(std::set<int> wielo) { wielo_ = std::move(wielo); }
  // Selects a piece until playback has left the one where it is now.
  void trzymaj(int i, Strona strona);
  void pusc() { trzymane_.reset(); }
  void ustapTekstowi();  // something was selected there: the delete key is for that now
  void zaproponuj(std::optional<Sugestia> sugestia) { sugestia_ = std::move(sugestia); }
  void zaproponujWPoblizu();  // looks for something to remove near the selection
  void poPodziale(int lewy);  // which of the two new pieces to select
  void dopasuj();             // to the edit as it is now
  // Through a change that the user didn't make the same pieces stay selected, or what is left of
  // them. Where nothing is left, nothing is selected: the delete key must take no other piece.
  void zachowaj(const std::function<void()>& zmiana);
  bool pusciZaGlowica();  // playback moved on; tells whether anything was let go

 private:
  static constexpr int zabrany = -1;  // by somebody else, who has left nothing of it

  void odznacz();  // all pieces
  void skoczDoStyku(int i);

  struct Trzymane {
    int indeks;
    std::optional<int> podGlowica;  // the piece at the playhead when the hold began
    Strona strona;
  };

  const Sugestie sugestie_;
  const Montaz& montaz_;
  const Kolory& kolory_;
  Glowica& glowica_;
  Widok& widok_;
  Otoczenie& otoczenie_;

  std::optional<int> wybrany_;  // the last one clicked; counts while the edit stands still
  Strona strona_ = Strona::poczatek;
  std::set<int> wielo_;  // several at once, else empty
  std::optional<Trzymane> trzymane_;
  std::optional<Sugestia> sugestia_;
  std::vector<Zasieg> obraz_;
};

}  // namespace muravel::interfejs
