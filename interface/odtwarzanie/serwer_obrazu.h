// The picture of the edit at the playhead, whichever of its videos that comes from.
#pragma once
#include <QImage>
#include <map>

#include "interface/odtwarzanie/film.h"
#include "interface/odtwarzanie/odtwarzanie.h"
#include "interface/odtwarzanie/plan_obrazu.h"

namespace muravel::interfejs {

// How wide its pictures are at most: all that a screen shows of them, or less work.
enum class JakoscPodgladu { pelna = 1920, polowa = 960, cwiartka = 640 };

class SerwerObrazu {
 public:
  explicit SerwerObrazu(const ModelEdytora& model) : model_(model), plan_(model) {}

  // Once a frame: the pictures at this edited time, as soon as they are there; until then the last
  // ones stay. Tells whether any is another one.
  bool pokaz(double czas, Odtwarzanie::Bieg bieg);

  const QImage& obraz() const { return obraz_; }
  QImage kamera(int ktora) const;  // what it sees, on screen or not; null where it has nothing
  bool pusto(double czas) const;   // no picture belongs there
  bool czeka() const { return czeka_; }  // some picture isn't there yet
  // From this edited time to the shown picture's own; infinite while it is another film's or none.
  // Nothing where no picture belongs.
  std::optional<double> rozjazd(double czas) const;

  JakoscPodgladu jakosc() const { return jakosc_; }
  void ustawJakosc(JakoscPodgladu jakosc);
  void otworzPonownie();  // all files, which may have been away
  void odpocznij();       // nobody looks until the next `pokaz`

 private:
  struct Ogladany {
    bool odPoczatku;
    Film film;
    std::optional<double> czas;  // of its picture
    QImage obraz;
    bool czeka = true;  // the right one wasn't there yet

    bool odswiez(double teraz);
  };

  double naOsi(double czas) const;
  std::string plikKamery(int ktora) const;
  void otworz(const std::string& plik, bool odPoczatku);
  Ogladany otwarty(const std::string& plik, bool odPoczatku) const;
  void przygotujFilmy();

  const ModelEdytora& model_;
  const PlanObrazu plan_;
  std::uint64_t wyslanyPlan_ = 0, wyslaneKolory_ = 0;  // the versions that they were told
  int kamer_ = 0;
  JakoscPodgladu jakosc_ = JakoscPodgladu::cwiartka;
  std::map<std::string, Ogladany> filmy_;  // by their files
  const Ogladany* pokazany_ = nullptr;     // whose picture is on screen
  QImage obraz_;
  std::optional<double> czasObrazu_;  // when it is seen in the edit
  bool czeka_ = false, odpoczywa_ = false;
};

}  // namespace muravel::interfejs
