/*
 * Keeps the panel's rows, search field and empty-list text together with a copy of the list last
 * shown, which tells whether a change needs new rows.
 */
#pragma once
#include <QWidget>

#include "bridge/rekordy.h"
#include "interface/kontrolki/szklo.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/zycie.h"

class QVBoxLayout;

namespace muravel::interfejs {

class Napis;
class PoleTekstu;
class Przewijane;
class StanAplikacji;

// Earlier projects, with a search.
class OstatnieProjekty : public Szklo {
 public:
  explicit OstatnieProjekty(StanAplikacji& stan);

 protected:
  bool event(QEvent* zdarzenie) override;

 private:
  class Wiersz;
  void odswiez();
  void filtruj();

  StanAplikacji& stan_;
  // Empty until the first odswiez(), so even an empty list differs then and gets its text.
  std::optional<std::vector<ProjektInfo>> pokazane_;
  QString brak_;
  std::vector<Wiersz*> wiersze_;
  PoleTekstu* szukanie_;
  Napis* pusto_;
  QVBoxLayout* lista_;
  Przewijane* przewijane_;
  Minutnik dogon_;  // while their drive isn't connected
  Zycie zycie_;
};

}  // namespace muravel::interfejs
