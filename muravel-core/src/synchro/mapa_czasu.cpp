#include "synchro/mapa_czasu.h"

#include <algorithm>
#include <cmath>

#include "wspolne/liczby.h"

namespace muravel {

std::optional<MapaCzasu> mapa_czasu(const PlikSynchro& plik) {
  // Clocks of real recorders differ by a few millionths, and no shoot takes years.
  const bool sensowna =
      plik.off && plik.s && std::abs(*plik.off) < 1e8 && *plik.s > 0.5 && *plik.s < 2;
  return sensowna ? std::optional(MapaCzasu{*plik.off, *plik.s}) : std::nullopt;
}

ZasiegOsi zakres_na_osi(double trwanie, const MapaCzasu& mapa, std::uint64_t czestotliwosc,
                        std::int64_t ramek) {
  const auto hz = static_cast<double>(czestotliwosc);
  const auto poczatek = nasycona<std::int64_t>(std::ceil(mapa.off * hz));
  const auto koniec = nasycona<std::int64_t>(std::floor((mapa.off + mapa.s * trwanie) * hz));
  ZasiegOsi zasieg{.poczatek = std::min(std::max<std::int64_t>(poczatek, 0), ramek)};
  zasieg.koniec = std::clamp(koniec, zasieg.poczatek, ramek);
  return zasieg;
}

}  // namespace muravel
