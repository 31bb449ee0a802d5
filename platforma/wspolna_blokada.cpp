#include "platforma/wspolna_blokada.h"

#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>

#include <fmt/format.h>

#include "platforma/foldery.h"

namespace muravel {

WspolnaBlokada::WspolnaBlokada(std::string_view nazwa)
    : plik_(folder_danych() / "Muravel" / fmt::format("{}.blokada", nazwa)) {}

// The file is opened anew each time: a process started meanwhile would share an open one.
void WspolnaBlokada::lock() {
  watki_.lock();
  try {
    utworz_katalogi(plik_.parent_path());
  } catch (const BladSystemu&) {
  }
  const int uchwyt = ::open(plik_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
  if (uchwyt == -1) return;
  zajety_.emplace(uchwyt);
  while (::flock(uchwyt, LOCK_EX) == -1 && errno == EINTR) {
  }
}

void WspolnaBlokada::unlock() {
  zajety_.reset();
  watki_.unlock();
}

}  // namespace muravel
