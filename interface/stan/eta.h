// How long a run still takes. It learns from every finished run, separately for each kind of work
// (profile), and remembers in the settings.
#pragma once
#include <QString>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "interface/podstawy/czas.h"

namespace muravel::interfejs {

class Ustawienia;

enum class StanEty { brak, zostalo, koncze };  // what to show: nothing, a time, "finishing"

class Eta {
 public:
  enum class Zakonczenie { udane, nieudane };

  explicit Eta(Ustawienia& ustawienia, std::function<double()> zegar = teraz)
      : ustawienia_(ustawienia), zegar_(std::move(zegar)) {}

  // `minutAudio`: how much sound the run works on, when that is known.
  void zacznij(std::string profil, std::optional<double> minutAudio = {});
  void aktualizuj(double ulamek);
  double najdalej() const {  // the highest fraction of this run
    return probki_.empty() ? 0 : probki_.back().ulamek;
  }
  void zakoncz(Zakonczenie jak);

  std::pair<StanEty, double> stan() const;  // with the seconds left
  static QString tekst(double sekundy);     // "62:05"

 private:
  struct Probka {
    double ulamek, minelo;
  };

  double minelo() const;
  std::optional<double> przelicz(double ulamek, double minelo) const;
  std::optional<double> udzialCzasu(double ulamek) const;
  std::string kluczCalosci() const;
  std::string kluczProfilu() const;

  Ustawienia& ustawienia_;
  std::function<double()> zegar_;  // in seconds
  std::optional<double> start_;    // on the steady clock; nothing: no run
  std::string profil_;
  std::optional<double> minutAudio_;
  std::vector<Probka> probki_;  // with growing fractions
  std::optional<double> szacunek_;
};

}  // namespace muravel::interfejs
