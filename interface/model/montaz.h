// The edit: what undo brings back, and its version.
#pragma once
#include <algorithm>

#include "bridge/rekordy.h"
#include "interface/model/lista_fragmentow.h"
#include "interface/model/nagranie.h"
#include "interface/model/slady.h"

namespace muravel::interfejs {

// Source samples, ascending, each once.
class ZbiorProbek {
 public:
  ZbiorProbek(std::vector<std::int64_t> probki = {});

  bool ma(std::int64_t probka) const { return std::ranges::binary_search(probki_, probka); }
  bool dodaj(std::int64_t probka);  // false: it was there
  bool usun(std::int64_t probka);   // false: it wasn't there
  bool empty() const { return probki_.empty(); }
  const std::vector<std::int64_t>& lista() const { return probki_; }
  friend bool operator==(const ZbiorProbek&, const ZbiorProbek&) = default;

 private:
  std::vector<std::int64_t> probki_;
};

// Which camera is shown when. A new plan is a new list.
struct PlanUjec {
  Wspolna<std::vector<UjecieDto>> ujecia, planOdlozony;
  bool zaMowca = true;

  friend bool operator==(const PlanUjec&, const PlanUjec&) = default;
};

// One state of the edit; copies share what is the same in them. Positions are source samples.
struct StanMontazu {
  ListaFragmentow segments;
  Wspolna<ZbiorProbek> handMade;      // edges made by hand
  Wspolna<ZbiorProbek> przeniesione;  // starts of pieces that the user moved to another place
  double luzZastosowany = 0;          // seconds
  Wspolna<MapaLuzu> mapaLuzu;         // which edges that slack has moved
  std::optional<PlanUjec> kamery;     // nothing before there is a plan: undo keeps the present one
  Wspolna<Slady> slady;               // of changes through the transcript

  friend bool operator==(const StanMontazu&, const StanMontazu&) = default;
};

// The state as the project was saved, or as the analysis proposes it.
struct OtwartyMontaz {
  StanMontazu stan;
  double playhead = 0;
  std::vector<std::string> klipyBezMowy;  // clips kept whole because nobody speaks in them
};
OtwartyMontaz otworzMontaz(const Nagranie& nagranie);
StanMontazu stanZ(const MontazDto& zapisany, const Nagranie& nagranie);
void wpisz(const StanMontazu& stan, MontazDto& zapisywany);  // all but the cameras

// The present state. Edits change it through Historia.
class Montaz {
 public:
  explicit Montaz(StanMontazu stan) : stan_(std::move(stan)) {}

  const StanMontazu& stan() const { return stan_; }
  const ListaFragmentow& segments() const { return stan_.segments; }

  // Another number after everything that can change how the edit looks: what views keep of it is
  // right for one version.
  std::uint64_t wersja() const { return wersja_; }

  void ustaw(StanMontazu stan) {
    stan_ = std::move(stan);
    odswiez();
  }
  void odswiez() { wersja_ = nowaWersja(); }

 private:
  StanMontazu stan_;
  std::uint64_t wersja_ = nowaWersja();
};

}  // namespace muravel::interfejs
