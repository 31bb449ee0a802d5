// The way from the core to the interface's ports. Any thread may post.
#pragma once
#include "bridge/most.h"
#include "muravel-ffi/src/bridge/wiadomosc.h"

namespace muravel {

void ustaw_poczte(PocztaMostu poczta);

// After this returns no message reaches the interface any more; what the jobs that still run want
// to say is dropped.
void zamknij_poczte();

// False: nobody took the message, and it is gone.
bool wyslij(std::int64_t port, Wiadomosc wiadomosc) noexcept;

}  // namespace muravel
