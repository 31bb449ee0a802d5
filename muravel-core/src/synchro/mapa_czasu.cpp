#include "synchro/mapa_czasu.h"

#include <algorithm>
#include <cmath>

#include "wspolne/liczby.h"

namespace muravel {

bool MapaCzasu::sensowna() const { return std::abs(off) < 1e8 && s > 0.5 && s < 2; }

std::optional<MapaCzasu> mapa_czasu(const PlikSynchro& plik) {
  if (!plik.off || !plik.s) return std::nullopt;
  return MapaCzasu{*plik.off, *plik.s};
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
