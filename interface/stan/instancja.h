#pragma once
#include <optional>
#include <string>
#include <vector>

#include "bridge/rekordy.h"
#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {

// The project that this start of the program, or a later one, asks for: "--otworz-projekt" and its
// id. It waits here until the window can open it.
class Instancja {
 public:
  static Instancja& wspolna();

  Zmiany zmiany;

  void przyjmij(const std::vector<std::string>& argumenty);
  const std::optional<IdProjektu>& oczekujacyProjekt() const { return oczekujacy_; }
  std::optional<IdProjektu> wez() { return std::exchange(oczekujacy_, std::nullopt); }

 private:
  std::optional<IdProjektu> oczekujacy_;
};

}  // namespace muravel::interfejs
