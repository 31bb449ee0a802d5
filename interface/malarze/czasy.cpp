/*
 * Turns seconds into clock-like text. Each function first replaces what isn't finite, then splits
 * the number into its fields.
 */
#include "interface/malarze/czasy.h"

#include <cmath>

#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

double liczbowe(double sekundy) { return std::isfinite(sekundy) ? sekundy : 0; }

QString dwieCyfry(qint64 ile) { return QString::number(ile).rightJustified(2, '0'); }

// Remainders are never negative, as on a clock.
qint64 reszta(qint64 ile, qint64 przez) { return (ile % przez + przez) % przez; }

QString zGodzinami(qint64 s) {
  return QString::number(s / 3600) + ':' + dwieCyfry(reszta(s / 60, 60)) + ':' +
         dwieCyfry(reszta(s, 60));
}

}  // namespace

QString czasMSS(double sekundy, int dziesietne) {
  sekundy = liczbowe(sekundy);
  const double minuty = std::floor(sekundy / 60), reszta = sekundy - 60 * minuty;
  // The padded width counts two digits, the point and the decimals: with one decimal it is 4, and
  // 5.3 becomes 05.3.
  const QString koniec =
      dziesietne > 0 ? QString::number(reszta, 'f', dziesietne).rightJustified(dziesietne + 3, '0')
                     : dwieCyfry(nasycona<qint64>(std::floor(reszta)));
  return QString::number(minuty, 'f', 0) + ':' + koniec;
}

QString czasGodzinny(double sekundy) {
  return zGodzinami(nasycona<qint64>(std::floor(liczbowe(sekundy))));
}

QString czasDlugosci(double sekundy) {
  // Rounded before the format is chosen: 3599.6 becomes 3600 and reads 1:00:00, not 60:00.
  const auto s = nasycona<qint64>(std::round(liczbowe(sekundy)));
  return s < 3600 ? QString::number(s / 60) + ':' + dwieCyfry(reszta(s, 60)) : zGodzinami(s);
}

}  // namespace muravel::interfejs
