#include "platforma/karty.h"

namespace muravel {

// Models run on a card through DirectML, which Linux doesn't have.
std::vector<KartaGraficzna> wylicz_karty() { return {}; }

}  // namespace muravel
