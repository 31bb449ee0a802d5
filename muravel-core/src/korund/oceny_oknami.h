// Models that judge a list in its order see a part of it at a time.
#pragma once
#include <functional>

#include "model/sesja.h"
#include "support/liczenie.h"

namespace muravel {

// Runs the model on the entries [od, ku).
using PrzebiegOkna = std::function<WyjsciaModelu(std::size_t od, std::size_t ku)>;

// What the model's output `p` says of each of `ile` entries, in so many columns. It sees `okno`
// entries at once. Windows overlap by half, and each entry keeps the answer of the window whose
// middle is nearest.
Macierz<float> ocen_oknami(std::size_t ile, std::size_t okno, std::size_t kolumn,
                           const PrzebiegOkna& przebieg);

}  // namespace muravel
