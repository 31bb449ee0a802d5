// The tools that an assistant has. What they are for and what they take stands in narzedzia.json.
#pragma once
#include "interface/mcp/projekty.h"
#include "interface/mcp/protokol.h"
#include "interface/mcp/zadania.h"

namespace muravel::interfejs {

class Argumenty;

class Narzedzia : public ZestawNarzedzi {
 public:
  QCoro::Task<WynikNarzedzia> wywolaj(std::string nazwa, Json argumenty,
                                      std::shared_ptr<Wywolanie> wywolanie) override;

  // Saves what isn't saved yet and stops exports: the client kills the process two seconds after it
  // has closed the input.
  QCoro::Task<> zakoncz();

 private:
  using Wynik = QCoro::Task<WynikNarzedzia>;
  using Klient = std::shared_ptr<Wywolanie>;

  Wynik status(Argumenty argumenty, Klient klient);
  Wynik tnij(Argumenty argumenty, Klient klient);
  Wynik czekaj(Argumenty argumenty, Klient klient);
  Wynik listaProjektow(Argumenty argumenty, Klient klient);
  Wynik transkrypt(Argumenty argumenty, Klient klient);
  Wynik edytuj(Argumenty argumenty, Klient klient);
  Wynik eksportuj(Argumenty argumenty, Klient klient);
  Wynik otworzWApce(Argumenty argumenty, Klient klient);
  QCoro::Task<> pokazWOknie(IdProjektu id);

  Projekty projekty_;
  std::map<IdProjektu, Kolej> edytowane_;  // one call after the other changes a project
  Zadania zadania_;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
