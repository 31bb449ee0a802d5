/*
 * Posts a stream's closing message, built under the guard against exceptions.
 */
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel {

PortStrumienia::~PortStrumienia() {
  wyslij(port_, pod_straza("strumień", [] { return wiadomosc(RodzajWiadomosci::koniec); }));
}

}  // namespace muravel
