#pragma once
#include "interface/kontrolki/przyciski.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

// Tells that there is a newer version, and installs it. Nothing is seen of it before.
class ChipAktualizacji : public QWidget {
 public:
  ChipAktualizacji();

 private:
  void odswiez();

  MurvButton* przycisk_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
