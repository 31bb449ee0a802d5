// The strip that acts on the selected piece: its two edges, and what can be done with all of it.
#pragma once
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

class PanelFragmentu : public Szklo {
 public:
  PanelFragmentu(ModelEdytora& model, Tryb tryb);

 private:
  struct StronaPanelu {
    Strona strona;
    MurvButton* etykieta;
    ActionButton *oddaj, *utnij;
  };
  QWidget* jeden();
  QWidget* wiele();
  StronaPanelu dodajStrone(QBoxLayout& rzad, Strona strona);
  void odswiez();
  void odswiezStrone(const StronaPanelu& panel, int klip);
  void odswiezDzialania(int klip);

  ModelEdytora& model_;
  const Tryb tryb_;
  Napis* zacheta_;
  QWidget *jeden_, *wiele_;
  std::vector<StronaPanelu> strony_;
  ActionButton *cofnij_, *tnij_, *cisza_, *usun_;
  Napis *ile_, *razem_;

  struct Pokazane {  // anchors are the core's to find: ask only when they can be others
    std::uint64_t montaz = 0;
    std::optional<int> klip;
    std::optional<Strona> strona;
    std::set<int> wielo;
    std::uint64_t skroty = 0;
    bool operator==(const Pokazane&) const = default;
  };
  std::optional<Pokazane> pokazane_;
  std::uint64_t zmianSkrotow_ = 0;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
