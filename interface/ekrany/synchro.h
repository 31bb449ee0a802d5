// Which recordings of the shoot were placed by their sound, and which of them does the cut follow?
#pragma once
#include <QWidget>

#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class MurvButton;
class PoleWyboru;
class WierszDzwieku;

struct OpisPliku {
  enum class Zgodnosc { pelna, ucieta, brak };  // in sync; but partly left out; not all in sync

  QString tekst;
  Zgodnosc zgodnosc = Zgodnosc::pelna;
};
OpisPliku opisPliku(const PlikSynchroDto& plik, const PlikSynchroDto& wzorzec,
                    const std::optional<Zasieg>& przerwany = {});

class EkranSynchro : public QWidget {
 public:
  EkranSynchro(FazaSynchro faza, StanAplikacji& stan);

 private:
  void odswiez();
  void tnij();

  WynikSynchro wynik_;
  StanAplikacji& stan_;
  std::vector<WierszDzwieku*> wiersze_;  // of its files
  PoleWyboru* wypelnianie_ = nullptr;    // only where the microphone falls silent
  MurvButton* glowny_;
};

// Some recording begins after the reference does, or ends before it.
bool maDziury(const std::vector<PlikSynchroDto>& pliki);

}  // namespace muravel::interfejs
