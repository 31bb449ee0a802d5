// The bar under the timeline: tools, playback, the clock, what is selected, and the way out.
#pragma once
#include <QWidget>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/model/model_edytora.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

class Transport : public QWidget {
 public:
  struct Akcje {
    std::function<void()> skroty, eksport;
  };
  Transport(ModelEdytora& model, Tryb tryb, Akcje akcje);

 private:
  class Pasek;
  class Plakietka;
  class StanWysylki;

  void resizeEvent(QResizeEvent* zdarzenie) override;
  void odswiez();
  void odswiezGranie();
  void odswiezFragment();
  void odswiezEksport();
  QString zostaloEksportu();

  ModelEdytora& model_;
  const Tryb tryb_;
  const Akcje akcje_;
  MurvButton *wskaznik_, *zyletka_, *graj_, *fastcut_, *cofnij_;
  Napis *czas_, *dlugosc_, *fragment_;
  Plakietka* plakietka_;
  StanWysylki* wysylka_;
  MurvButton* komunikat_;
  Pasek* postep_;
  Napis* malowania_ = nullptr;  // for who measures
  Napis* procent_;
  MurvButton *przerwij_, *eksport_;
  struct Pomiar {  // of an export, since its progress is even
    double od, postepOd, postep;
    double koniec = 0;  // when it will be done
  };
  std::optional<Pomiar> pomiar_;
  Minutnik sekunda_{[this] { odswiezEksport(); }};
  Zycie zycie_;
};

// 1:15.50
QString zegar(double sekundy);

}  // namespace muravel::interfejs
