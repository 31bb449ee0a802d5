#include "muravel-ffi/src/bridge/poczta.h"

#include <mutex>
#include <shared_mutex>

#include "wspolne/dziennik.h"

namespace muravel {
namespace {

// Held while the interface's function runs, so that it is never called once it has been replaced.
std::shared_mutex blokada;
PocztaMostu biezaca = nullptr;  // guarded by `blokada`

}  // namespace

void ustaw_poczte(PocztaMostu poczta) {
  const std::unique_lock straz(blokada);
  biezaca = poczta;
}

void zamknij_poczte() {
  ustaw_poczte([](std::int64_t, const WiadomoscMostu* wiadomosc) {
    wiadomosc->zwolnij(wiadomosc->uchwyt);
    return true;
  });
}

bool wyslij(std::int64_t port, Wiadomosc wiadomosc) noexcept {
  const std::shared_lock straz(blokada);
  const WiadomoscMostu list{wiadomosc.bajty(), static_cast<std::int64_t>(wiadomosc.rozmiar()),
                            Wiadomosc::zwolnij, wiadomosc.bajty()};
  if (biezaca && biezaca(port, &list)) {
    wiadomosc.oddaj();
    return true;
  }
  dziennik("most: nikt nie odebrał wiadomości na port {}", port);
  return false;
}

}  // namespace muravel
