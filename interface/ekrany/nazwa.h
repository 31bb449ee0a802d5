#pragma once
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/wybor.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class PoleTekstu;
class StanAplikacji;

// Names the project before the work begins.
class TaflaNazwy : public Szklo {
 public:
  explicit TaflaNazwy(StanAplikacji& stan);

 protected:
  void showEvent(QShowEvent* zdarzenie) override;
  void keyPressEvent(QKeyEvent* zdarzenie) override;

 private:
  void odswiez();

  StanAplikacji& stan_;
  SegmentSkina<bool>* wspolne_ = nullptr;  // only for several files
  PoleTekstu* nazwa_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
