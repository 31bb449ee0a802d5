// The column beside the timeline: what each track and camera is called, and how it is heard.
#pragma once
#include "interface/edytor/malarze/malarz_osi.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/suwak.h"
#include "interface/kontrolki/szklo.h"

namespace muravel::interfejs {

class KolumnaPasow : public QWidget {
 public:
  static constexpr int szerokosc = 252;

  KolumnaPasow(ModelEdytora& model, Tryb tryb);

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void wheelEvent(QWheelEvent* zdarzenie) override;

 private:
  class Sciezka;
  class Kamera;
  void zbuduj();
  void odswiez();
  void uloz();

  ModelEdytora& model_;
  const Tryb tryb_;
  std::vector<std::pair<std::int32_t, bool>> zbudowane_;  // tracks, and which are hidden
  int zbudowanychKamer_ = -1;
  std::vector<Kamera*> kamery_;
  Szklo* obraz_ = nullptr;
  Sciezka* glowna_ = nullptr;
  QWidget* okienko_ = nullptr;  // the lanes scroll in it
  std::vector<Sciezka*> sciezki_;
  std::vector<MurvButton*> ukryte_;  // bring lanes back
  Zycie zycie_;
};

}  // namespace muravel::interfejs
