#include "platforma/potoki.h"

#include <fcntl.h>
#include <unistd.h>

#include <csignal>

namespace muravel {

void przetrwaj_zerwane_potoki() { std::signal(SIGPIPE, SIG_IGN); }

std::optional<int> odloz_standardowe_wyjscie() {
  const int kanal = ::fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
  // A standard stream that is closed would become the next file that somebody opens.
  int nic;
  do nic = ::open("/dev/null", O_RDWR);
  while (nic >= 0 && nic <= STDERR_FILENO);
  ::close(nic);
  ::dup2(STDERR_FILENO, STDOUT_FILENO);
  if (kanal < 0) return std::nullopt;
  return kanal;
}

}  // namespace muravel
