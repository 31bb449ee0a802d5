// Work that takes longer than a client waits for one call. Of each kind one job runs at a time, in
// the order in which they were given; a finished one can be asked for as long as the process lives.
#pragma once
#include "interface/mcp/protokol.h"
#include "interface/podstawy/kolej.h"

namespace muravel::interfejs {

struct Zadanie {
  enum Rodzaj { ciecie, eksport };
  enum Stan { queued, running, done, failed, needs_input };  // from `done` on it has ended

  std::string id;
  Rodzaj rodzaj;
  Stan stan = queued;
  std::string tekst;  // what it is doing
  double postep = 0;  // 0 to 1
  double poczatek;    // when it began or, before that, when it was given
  std::string wynik;
  std::string projekt = {};  // whose export it is

  bool skonczone() const { return stan >= done; }
  const char* nazwaStanu() const;
  std::string minelo() const;  // "0:12.5"
};

class Zadania {
 public:
  struct Koniec {
    Zadanie::Stan stan;
    std::string wynik;
  };
  using Praca = std::function<QCoro::Task<Koniec>(Zadanie&)>;

  // What the work throws ends the job as failed: `zawiodlo` and the reason.
  std::shared_ptr<Zadanie> zlec(Zadanie::Rodzaj rodzaj, std::string zawiodlo, Praca praca);

  // Until it has ended, the time is over or the client gives up: the job itself always goes on.
  QCoro::Task<WynikNarzedzia> czekaj(std::shared_ptr<Zadanie> zadanie,
                                     std::shared_ptr<Wywolanie> klient,
                                     std::optional<double> sekundy);

  const std::vector<std::shared_ptr<Zadanie>>& wszystkie() const { return zadania_; }
  std::string opis(const Zadanie& zadanie) const;  // "40% · transcribing"

 private:
  QCoro::Task<> wykonaj(std::shared_ptr<Zadanie> zadanie, std::string zawiodlo, Praca praca);
  std::string tekst(const Zadanie& zadanie) const;

  std::vector<std::shared_ptr<Zadanie>> zadania_;
  Kolej kolejki_[2];  // by kind
  Zycie zycie_;
};

}  // namespace muravel::interfejs
