/*
 * Takes the project id from the start arguments and holds it until someone takes it; a newer
 * request replaces it.
 */
#include "interface/stan/instancja.h"

#include <algorithm>

namespace muravel::interfejs {

Instancja& Instancja::wspolna() {
  static Instancja& instancja = *new Instancja;
  return instancja;
}

void Instancja::przyjmij(const std::vector<std::string>& argumenty) {
  const auto nazwa = std::ranges::find(argumenty, "--otworz-projekt");
  if (nazwa == argumenty.end() || nazwa + 1 == argumenty.end()) return;
  // Set before the notification, so that listeners already find it.
  oczekujacy_ = IdProjektu{*(nazwa + 1)};
  zmiany.powiadom();
}

}  // namespace muravel::interfejs
