/*
 * Puts the core's Polish channel count into the interface's language: "6 kanałów" becomes "6
 * channels" in English, and other descriptions stay unchanged.
 */
#include "interface/stan/opis_sciezki.h"

#include "interface/stan/l10n.h"

namespace muravel::interfejs {

QString opisSciezki(const SciezkaAudio& sciezka) {
  const QString ile = QString::number(sciezka.kanaly);
  return QString::fromStdString(sciezka.opis).replace(ile + " kanałów", T("{0} channels", {ile}));
}

}  // namespace muravel::interfejs
