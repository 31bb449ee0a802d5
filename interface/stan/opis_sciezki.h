#pragma once
#include <QString>

#include "bridge/rekordy.h"

namespace muravel::interfejs {

// What the core says of an audio track: it counts more than two channels in Polish.
QString opisSciezki(const SciezkaAudio& sciezka);

}  // namespace muravel::interfejs
