// The picture of the edit above the timeline, with its menus; beside it what the cameras see. Its
// lower edge is a handle.
#pragma once
#include "interface/edytor/kafelki.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/szklo.h"
#include "interface/odtwarzanie/serwer_obrazu.h"

namespace muravel::interfejs {

class StudniaObrazu : public QWidget {
 public:
  StudniaObrazu(ModelEdytora& model, Tryb tryb);

  void ustawZrodlo(const Sonda& sonda);  // what the recording's file holds
  SerwerObrazu& serwer() { return serwer_; }

  // Once a frame. Tells whether there is more to come without anybody doing anything.
  bool klatka(Odtwarzanie::Bieg bieg);

  QSize sizeHint() const override { return {0, maximumHeight()}; }

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  class Obraz;
  class Uchwyt;

  void odswiez();
  void ustawWysokosc();
  void rozmiesc();
  void menuJakosci();
  void menuKolorow();
  QCoro::Task<> wczytajTablice(int klip);

  ModelEdytora& model_;
  const QColor akcent_;
  SerwerObrazu serwer_{model_};
  double czekaOd_ = 0;  // since when the picture is missing; 0: it is there
  int wysokosc_ = 260;
  bool zwinieta_ = false;
  Well* studnia_;
  Obraz* obraz_;
  Uchwyt* uchwyt_;
  KafelkiKamer* kafelki_;
  Szklo* przyciski_;
  MurvButton* zwijanie_;
  MurvButton* jakosc_;
  MurvButton* kolor_;
  Napis* komunikat_;  // what became of a colour table
  Zycie zycie_;
};

}  // namespace muravel::interfejs
