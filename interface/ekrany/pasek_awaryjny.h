#pragma once
#include "interface/kontrolki/napisy.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

// The maker's warning, above every screen. Without one it takes no room.
class PasekAwaryjny : public QWidget {
 public:
  explicit PasekAwaryjny(QWidget* rodzic = nullptr);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void odswiez();

  Napis* tekst_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
