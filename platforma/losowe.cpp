#include "platforma/losowe.h"

#include <sys/random.h>

#include "wspolne/blad.h"

namespace muravel {

// A request of up to 256 bytes is always met whole.
void losowe_bajty(std::span<std::byte> miejsce) {
  for (; !miejsce.empty(); miejsce = miejsce.subspan(std::min<std::size_t>(miejsce.size(), 256)))
    if (::getrandom(miejsce.data(), std::min<std::size_t>(miejsce.size(), 256), 0) < 0)
      throw Blad("systemowe źródło losowości");
}

}  // namespace muravel
