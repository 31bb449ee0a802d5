/*
 * Takes a lock on a file, shared or exclusive, and gives up once the time allowed has passed. The
 * file is created if needed.
 */
#include "platforma/blokada.h"

#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>
#include <thread>

namespace muravel {

std::optional<Blokada> Blokada::zajmij(const std::filesystem::path& plik,
                                       std::chrono::milliseconds najdluzej, Dla dla) {
  using namespace std::chrono_literals;
  const auto koniec = std::chrono::steady_clock::now() + najdluzej;
  const int uchwyt = ::open(plik.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
  if (uchwyt == -1) throw BladSystemu(errno);
  Blokada blokada(uchwyt);
  // `flock` has no time limit of its own, so it is tried without blocking every millisecond. The
  // deadline is checked after a failed try, so even a limit of zero tries once.
  while (::flock(uchwyt, (dla == Dla::wielu ? LOCK_SH : LOCK_EX) | LOCK_NB) == -1) {
    if (errno == EINTR) continue;
    if (errno != EWOULDBLOCK) throw BladSystemu(errno);
    if (std::chrono::steady_clock::now() >= koniec) return std::nullopt;
    std::this_thread::sleep_for(1ms);
  }
  return blokada;
}

}  // namespace muravel
