// The toolbar above the timeline: the way back, the project, and how the timeline behaves.
#pragma once
#include <QWidget>

#include "interface/ekrany/nakladki.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class PasekEdytora : public QWidget {
 public:
  struct Akcje {
    std::function<void()> wstecz, zapiszJako, suwakLuzu;
    std::function<void(const std::string&)> nakladka;
  };
  PasekEdytora(ModelEdytora& model, StanAplikacji& stan, Tryb tryb, const Nakladki& nakladki,
               Akcje akcje);

  const QWidget& przyciskLuzu() const { return *luz_; }
  void ustawSuwakLuzu(bool otwarty);  // its button is lit while it is open

 private:
  void odswiez();

  ModelEdytora& model_;
  Napis *nazwa_, *zapis_, *material_, *poMontazu_, *redukcja_;
  MurvButton *prowadzenie_, *magnes_, *klodka_, *luz_;
  bool suwakLuzu_ = false;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
