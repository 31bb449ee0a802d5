// Where a synchronised recording lies on the timeline of the main one.
#pragma once
#include <cstdint>
#include <limits>
#include <optional>

#include "project/rekordy.h"
#include "wspolne/pozycje.h"

namespace muravel {

// Timeline = off + s · the recording's own time; seconds.
struct MapaCzasu {
  double off = 0, s = 1;
  // Where on the timeline that holds. Elsewhere the recording counts as not running.
  Zasieg zgodne{0, std::numeric_limits<double>::infinity()};

  double wlasny(double na_osi) const { return (na_osi - off) / s; }
  double na_osi(double wlasny) const { return off + s * wlasny; }
  // The same for a file in which the recording begins so many seconds later.
  MapaCzasu pliku(double poczatek) const { return {off - s * poczatek, s, zgodne}; }
};

// Nothing for a recording that nobody found a place for, or a nonsense one.
std::optional<MapaCzasu> mapa_czasu(const PlikSynchro& plik);

// What a recording of that length (seconds) covers of a timeline of so many samples.
ZakresProbek zakres_na_osi(double trwanie, const MapaCzasu& mapa, std::uint64_t czestotliwosc,
                           std::int64_t probek);

}  // namespace muravel
