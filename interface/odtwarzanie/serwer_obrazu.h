// Pictures from the core, which decodes ahead of the playhead. It has one film open at a time.
#pragma once
#include <QImage>

#include "interface/odtwarzanie/odtwarzanie.h"
#include "interface/odtwarzanie/plan_obrazu.h"

namespace muravel::interfejs {

class SerwerObrazu {
 public:
  explicit SerwerObrazu(const ModelEdytora& model) : plan_(model) {}
  ~SerwerObrazu();

  // Pictures no wider than so many pixels.
  QCoro::Task<> otworz(std::string plik, int szerokosc, int obrot);

  // Once a frame: the picture at this edited time, as soon as it is there. Tells whether it is
  // another one.
  bool pokaz(double czas, Odtwarzanie::Bieg bieg);

  const QImage& obraz() const { return obraz_; }
  double czasObrazu() const { return czas_; }                 // edited; what the picture shows
  bool pusto(double czas) const { return !plan_.pod(czas); }  // no picture belongs there

 private:
  const PlanObrazu plan_;
  std::uint64_t wyslanyPlan_ = 0;
  bool otwarty_ = false;
  QImage obraz_;
  double czas_ = -1;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
