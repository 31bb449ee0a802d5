// The recordings of the open project: says when one is away, opens it again when it is back, and
// lets the user show where it is.
#pragma once
#include <set>

#include "interface/edytor/uwagi.h"
#include "interface/odtwarzanie/serwer_obrazu.h"

namespace muravel::interfejs {

class StrazZrodel {
 public:
  // `pauza` stops what plays.
  StrazZrodel(ModelEdytora& model, ObszarOsi& obszar, Odtwarzanie& odtwarzanie, SerwerObrazu& obraz,
              std::function<void()> pauza)
      : model_(model),
        obszar_(obszar),
        odtwarzanie_(odtwarzanie),
        obraz_(obraz),
        pauza_(std::move(pauza)) {}

  // The first look, also after `wrocily`: what the recording's file holds. Nothing when it is away.
  QCoro::Task<Sonda> poznaj();
  // Then the others. `bezSciezek` tells why the tracks couldn't be loaded.
  QCoro::Task<> poznajInne(std::optional<std::string> bezSciezek);
  // While it plays, as often as one likes.
  void pilnuj();
  // Whether all that was away is there again: then the recordings have to be looked at anew. Ask
  // now and then.
  QCoro::Task<bool> wrocily();
  // Asks for the file. Tells whether the project has it now, and has to be opened anew.
  QCoro::Task<bool> wskaz(QWidget* okno);

 private:
  QCoro::Task<> sprawdz();
  QCoro::Task<bool> sprawdzInne();
  QCoro::Task<bool> saCale();
  void brakInnego(const std::string& plik, const QString& tekst);

  ModelEdytora& model_;
  ObszarOsi& obszar_;
  Odtwarzanie& odtwarzanie_;
  SerwerObrazu& obraz_;
  const std::function<void()> pauza_;
  double ogladane_ = 0;              // when it was looked at last
  bool brak_ = false;                // what was seen then
  bool szuka_ = false;               // looks for what is away, or has given up
  std::set<std::string> brakujace_;  // of its other recordings
  std::string szukane_;              // the one that the user is asked for
  Zycie zycie_;
};

}  // namespace muravel::interfejs
