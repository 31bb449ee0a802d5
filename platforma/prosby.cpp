/*
 * Turns requests to end into a byte in a pipe, where an event loop can notice them. The pipe has
 * to be there before the handlers are installed, as they write to it.
 */
#include "platforma/prosby.h"

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <csignal>

#include "wspolne/blad.h"

namespace muravel {
namespace {

std::array<int, 2> potok;

void przySygnale(int) {
  // The handler may interrupt code that is about to read errno, which write can change.
  const int kod = errno;
  [[maybe_unused]] const ssize_t ile = ::write(potok[1], "", 1);
  errno = kod;
}

}  // namespace

int prosba_o_koniec() {
  if (::pipe2(potok.data(), O_CLOEXEC | O_NONBLOCK) < 0) throw BladSystemu(errno);
  struct sigaction obsluga {};
  obsluga.sa_handler = przySygnale;
  obsluga.sa_flags = SA_RESTART | SA_RESETHAND;
  for (const int sygnal : {SIGTERM, SIGINT, SIGHUP}) ::sigaction(sygnal, &obsluga, nullptr);
  return potok[0];
}

}  // namespace muravel
