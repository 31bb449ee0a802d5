// Which recordings of the shoot were placed by their sound, and which of them does the cut follow?
#pragma once
#include <QWidget>
#include <set>

#include "bridge/rekordy.h"

namespace muravel::interfejs {

class MurvButton;
class PoleWyboru;
class StanAplikacji;
class WierszDzwieku;

class EkranSynchro : public QWidget {
 public:
  EkranSynchro(WynikSynchro wynik, StanAplikacji& stan, QWidget* rodzic = nullptr);

 private:
  void odswiez();
  void tnij();

  WynikSynchro wynik_;
  StanAplikacji& stan_;
  std::set<std::size_t> wybrane_;  // of the result's files
  bool wypelnij_ = true;
  std::vector<WierszDzwieku*> wiersze_;
  PoleWyboru* wypelnianie_ = nullptr;  // only where the microphone falls silent
  MurvButton* glowny_;
};

QString opisPliku(const PlikSynchroDto& plik, const PlikSynchroDto& wzorzec);
// So many seconds that nobody overlooks them were recorded when the reference wasn't running.
bool duzoPozaMontazem(const PlikSynchroDto& plik, const PlikSynchroDto& wzorzec);
// Some recording begins after the reference does, or ends before it.
bool maDziury(const std::vector<PlikSynchroDto>& pliki);

}  // namespace muravel::interfejs
