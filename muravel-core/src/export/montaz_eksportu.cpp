#include "export/montaz_eksportu.h"

#include <algorithm>

namespace muravel {

std::size_t zrodlo_odniesienia(const MontazEksportu& montaz) {
  std::vector<std::optional<StrumienWideo>> obrazy;
  for (const ZrodloEksportu& zrodlo : montaz.zrodla) obrazy.push_back(zrodlo.opis.obraz);
  return najlepszy_obraz(obrazy).value_or(0);
}

std::vector<std::size_t> kolejnosc_zrodel(const MontazEksportu& montaz) {
  std::vector<std::size_t> kolejnosc;
  std::vector<bool> dodane(montaz.zrodla.size());
  const auto dodaj = [&](std::size_t nr) {
    if (!dodane[nr]) kolejnosc.push_back(nr);
    dodane[nr] = true;
  };
  for (const ElementOsi& klip : montaz.klipy) dodaj(klip.indeks);
  if (montaz.wiele_kamer())
    for (std::size_t nr = 0; nr < montaz.zrodla.size(); ++nr) dodaj(nr);
  return kolejnosc;
}

std::vector<OdcinekCiagly> odcinki_ciagle(const MontazEksportu& montaz) {
  std::vector<OdcinekCiagly> odcinki;
  for (const ElementOsi& klip : montaz.klipy) {
    const OdcinekCiagly nowy{klip.w_nagraniu(), klip.dlugosc(), klip.pozycja};
    const auto przedluza = [&](const OdcinekCiagly& o) {
      return o.w_nagraniu + o.dlugosc == nowy.w_nagraniu && o.pozycja + o.dlugosc == nowy.pozycja;
    };
    if (!odcinki.empty() && przedluza(odcinki.back()))
      odcinki.back().dlugosc += nowy.dlugosc;
    else
      odcinki.push_back(nowy);
  }
  return odcinki;
}

}  // namespace muravel
