#include "interface/stan/miejsca.h"

#include "interface/bridge/wywolania.h"
#include "interface/stan/ustawienia.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {

void zastosujMiejsca() {
  try {
    Ustawienia& ustawienia = Ustawienia::wspolne();
    rdzen::ustawMiejsca(
        {ustawienia.wez(zapamietane::projekty), ustawienia.wez(zapamietane::robocze)});
  } catch (const std::exception& blad) {
    dziennik("places: {}", blad.what());
  }
}

}  // namespace muravel::interfejs
