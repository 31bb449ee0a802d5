/*
 * Checks a recording's stored placement and turns it into a map of time, then into the range of
 * timeline samples that it covers.
 */
#include "synchro/mapa_czasu.h"

#include <algorithm>
#include <cmath>

#include "wspolne/liczby.h"

namespace muravel {

std::optional<MapaCzasu> mapa_czasu(const PlikSynchro& plik) {
  // Clocks of real recorders differ by a few millionths, and no shoot takes years.
  const bool sensowna =
      plik.off && plik.s && std::abs(*plik.off) < 1e8 && *plik.s > 0.5 && *plik.s < 2;
  if (!sensowna) return std::nullopt;
  MapaCzasu mapa{*plik.off, *plik.s};
  // A missing limit keeps the default, 0 or infinity.
  mapa.zgodne = {plik.zgodneOd.value_or(mapa.zgodne.start),
                 plik.zgodneDo.value_or(mapa.zgodne.end)};
  return mapa;
}

ZakresProbek zakres_na_osi(double trwanie, const MapaCzasu& mapa, std::uint64_t czestotliwosc,
                           std::int64_t probek) {
  const auto hz = static_cast<double>(czestotliwosc);
  const auto [od, ku] = mapa.zgodne;
  // Rounded inwards, so that no sample outside the recording is claimed. With off −0.5, s 1 and 2
  // seconds at 48000 Hz the range is 0 to 72000.
  const auto poczatek = nasycona<std::int64_t>(std::ceil(std::max(mapa.off, od) * hz));
  const auto koniec = nasycona<std::int64_t>(std::floor(std::min(mapa.na_osi(trwanie), ku) * hz));
  const std::int64_t pierwsza = std::clamp<std::int64_t>(poczatek, 0, probek);
  // The end is never before the start: a recording wholly off the timeline gets an empty range.
  return {{pierwsza}, {std::clamp(koniec, pierwsza, probek)}};
}

}  // namespace muravel
