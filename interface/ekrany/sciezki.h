// The recording has several audio tracks: which of them does the cut follow?
#pragma once
#include <QWidget>

#include "bridge/rekordy.h"
#include "interface/ekrany/podglad_sciezki.h"

namespace muravel::interfejs {

class MurvButton;
class Napis;
class StanAplikacji;
class WierszDzwieku;

class EkranSciezek : public QWidget {
 public:
  EkranSciezek(const Sonda& sonda, StanAplikacji& stan);

 private:
  struct Wiersz {
    WierszDzwieku* wiersz;
    MurvButton* podglad;
  };
  void odswiez();

  std::vector<SciezkaAudio> sciezki_;
  StanAplikacji& stan_;
  PodgladSciezki podglad_;
  std::vector<Wiersz> wiersze_;
  Napis* blad_;
  MurvButton* glowny_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
