/*
 * Makes the two export errors from messages in `bledy`; only `zapis` passes on a cause.
 */
#include "media/blad_eksportu.h"

#include "wspolne/bledy.h"

namespace muravel {

BladEksportu BladEksportu::bez_obrazu() { return BladEksportu(bledy::bez_obrazu); }

BladEksportu BladEksportu::zapis(const Blad& powod) {
  return BladEksportu(bledy::nieudany_zapis, {}, powod);
}

}  // namespace muravel
