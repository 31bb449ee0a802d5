// The picture of the edit above the timeline. Its lower edge is a handle.
#pragma once
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/odtwarzanie/serwer_obrazu.h"

namespace muravel::interfejs {

class StudniaObrazu : public QWidget {
 public:
  explicit StudniaObrazu(QWidget* rodzic = nullptr);

  void pokaz(const QImage& obraz);
  void zaczernij(bool czarny);  // no picture belongs here

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  class Obraz;
  class Uchwyt;

  void ustawWysokosc();

  int wysokosc_ = 260;
  bool zwinieta_ = false;
  Well* studnia_;
  Obraz* obraz_;
  Uchwyt* uchwyt_;
  Szklo* przyciski_;
  MurvButton* zwijanie_;
};

}  // namespace muravel::interfejs
