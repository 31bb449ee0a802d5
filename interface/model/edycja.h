// What keys, clicks and tools do to the pieces of the edit. Each is one step to undo. What can't be
// done changes nothing, and leaves no such step.
#pragma once
#include "interface/model/historia.h"

namespace muravel::interfejs {

// What "undo this cut" gives back.
enum class DoCofniecia {
  styk,       // the material between two pieces
  zlaczenie,  // nothing was removed: the pieces become one
  poczatek,   // the trimmed start of the recording
  koniec,     // its trimmed end
};

class Edycja {
 public:
  Edycja(const Nagranie& nagranie, const Montaz& montaz, const Glowica& glowica, Wybor& wybor,
         Historia& historia)
      : nagranie_(nagranie),
        montaz_(montaz),
        glowica_(glowica),
        wybor_(wybor),
        historia_(historia) {}

  bool split(double x);  // edited seconds
  bool cutAtPlayhead() { return split(glowica_.playhead()); }

  void killClip(int i);
  void killSelected();
  void removeCut(int i);  // between the pieces i - 1 and i: what it removed plays again

  struct Cofalne {
    DoCofniecia co;
    std::optional<double> sekundy;  // of material that would come back
    friend bool operator==(const Cofalne&, const Cofalne&) = default;
  };
  std::optional<Cofalne> cofalne() const;  // at the selection's active side
  void cofnij();

  // Puts pieces, ascending, together before another one. Tells where they begin now; nothing when
  // they stand there already. Indices outside the edit don't count.
  std::optional<int> przenies(std::vector<int> indeksy, int przed);

  std::optional<int> miejsceCiszy() const { return wybor_.aktywnyStyk(); }
  bool wstawCisze();  // 2 s of it

 private:
  void usun(const std::vector<int>& indeksy);  // ascending

  const Nagranie& nagranie_;
  const Montaz& montaz_;
  const Glowica& glowica_;
  Wybor& wybor_;
  Historia& historia_;
};

}  // namespace muravel::interfejs
