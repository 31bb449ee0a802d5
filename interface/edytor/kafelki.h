// What every camera sees at the playhead, beside the picture: a column of small live pictures, and
// the switch that lets the cameras follow whoever speaks.
#pragma once
#include "interface/kontrolki/przyciski.h"
#include "interface/odtwarzanie/serwer_obrazu.h"

namespace muravel::interfejs {

// All of the picture, as large as its place allows.
void malujCaly(QPainter& p, const QRectF& pole, const QImage& obraz);

class KafelkiKamer : public QWidget {
 public:
  static constexpr int szerokosc = 212;

  KafelkiKamer(ModelEdytora& model, Tryb tryb, QWidget* rodzic);

  void klatka(const SerwerObrazu& obrazy);  // once a frame, while they are seen

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;

 private:
  class Kafelek;

  void odswiez();
  void ustawWysokosci();

  ModelEdytora& model_;
  MurvButton* zaMowca_;
  MurvButton* przywroc_;
  QWidget* lista_;
  std::vector<Kafelek*> kafelki_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
