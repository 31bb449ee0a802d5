// Projects that the tools work on, each with a model of its own: the four used last, and all whose
// changes can still be undone.
#pragma once
#include <map>

#include "interface/model/model_edytora.h"
#include "interface/podstawy/kolej.h"

namespace muravel::interfejs {

struct OtwartyMcp {
  explicit OtwartyMcp(ProjektOtwarty projekt) : model(std::move(projekt)) {
    model.zapis.slucha = false;
  }

  const IdProjektu& id() const { return model.nagranie.id(); }
  const ProjektInfo& info() const { return model.nagranie.projekt().info; }

  bool doCofniecia() const { return model.historia.mozeCofnac(); }

  ModelEdytora model;
  bool zmienionyObok = false;  // somebody else's edit has ended what could be undone
  std::optional<Sonda> sonda;  // nothing: its recording couldn't be read
};
using Otwarty = std::shared_ptr<OtwartyMcp>;

class Projekty {
 public:
  // By id, by name, or by a part of the name that only one has; as it is stored now, whoever has
  // changed it meanwhile. What can't be had throws BladDoPokazania, as all that a client asks for
  // in vain.
  QCoro::Task<Otwarty> znajdz(std::optional<std::string> odwolanie);

  // Takes over what an analysis has opened.
  QCoro::Task<Otwarty> przejmij(ProjektOtwarty projekt);

  void zapomnij(const Otwarty& projekt);

  const std::vector<Otwarty>& otwarte() const { return otwarte_; }  // used last: at the end

 private:
  static constexpr std::size_t najwiecej = 4;

  QCoro::Task<Otwarty> otwartyJuz(IdProjektu id);
  void zapamietaj(Otwarty projekt);

  std::vector<Otwarty> otwarte_;
  std::map<IdProjektu, Kolej> otwierane_;  // calls that come together share one opening
  Zycie zycie_;
};

}  // namespace muravel::interfejs
