// The start screen: drop recordings, choose how to cut them, name the project, or open an earlier
// one. It follows the state by itself.
#pragma once
#include <QWidget>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class Przenikanie;
class StanAplikacji;

class EkranStartowy : public QWidget {
 public:
  explicit EkranStartowy(StanAplikacji& stan);

 private:
  void odswiez();

  StanAplikacji& stan_;
  Przenikanie* lewa_;
  bool nazwa_ = false;  // the left side asks for the name
  Zycie zycie_;
};

}  // namespace muravel::interfejs
