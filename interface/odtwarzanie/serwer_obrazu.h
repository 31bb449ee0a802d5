// The picture of the edit at the playhead, whichever of its videos that comes from.
#pragma once
#include <QImage>
#include <map>

#include "interface/odtwarzanie/film.h"
#include "interface/odtwarzanie/odtwarzanie.h"
#include "interface/odtwarzanie/plan_obrazu.h"

namespace muravel::interfejs {

enum class JakoscPodgladu { pelna = 1, polowa = 2, cwiartka = 4 };  // divides the video's width

class SerwerObrazu {
 public:
  explicit SerwerObrazu(const ModelEdytora& model) : model_(model), plan_(model) {}

  // Once a frame: the picture at this edited time, as soon as it is there. Tells whether it is
  // another one; until then the last one stays.
  bool pokaz(double czas, Odtwarzanie::Bieg bieg);

  const QImage& obraz() const { return obraz_; }
  bool pusto(double czas) const;         // no picture belongs there
  bool czeka() const { return czeka_; }  // the picture asked for last isn't there yet

  JakoscPodgladu jakosc() const { return jakosc_; }
  void ustawJakosc(JakoscPodgladu jakosc);

 private:
  // Which film and which of its pictures.
  struct Pokazana {
    const Film* film = nullptr;
    double czas = 0;
    friend bool operator==(const Pokazana&, const Pokazana&) = default;
  };

  double naOsi(double czas) const;
  void przygotujFilmy();

  const ModelEdytora& model_;
  const PlanObrazu plan_;
  std::uint64_t wyslanyPlan_ = 0, wyslaneKolory_ = 0;  // the versions that they were told
  int kamer_ = 0;
  JakoscPodgladu jakosc_ = JakoscPodgladu::cwiartka;
  std::map<std::string, Film> filmy_;  // by their files
  Pokazana pokazana_;
  QImage obraz_;
  bool czeka_ = false;
};

}  // namespace muravel::interfejs
