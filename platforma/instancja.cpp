#include "platforma/instancja.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "wspolne/blad.h"

namespace muravel {

bool zajmij_do_konca_procesu(const std::filesystem::path& plik) {
  const int uchwyt = ::open(plik.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (uchwyt < 0) throw BladSystemu(errno);
  if (::flock(uchwyt, LOCK_EX | LOCK_NB) == 0) return true;  // stays open
  const int kod = errno;
  ::close(uchwyt);
  if (kod != EWOULDBLOCK) throw BladSystemu(kod);
  return false;
}

bool przekaz(const std::filesystem::path& gniazdo, std::string_view bajty) {
  sockaddr_un adres{.sun_family = AF_UNIX};
  if (gniazdo.native().size() >= sizeof adres.sun_path) return false;
  std::memcpy(adres.sun_path, gniazdo.c_str(), gniazdo.native().size());

  const int polaczenie = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (polaczenie < 0) return false;
  constexpr timeval najdluzej{.tv_sec = 5};  // also for connecting to a full queue
  ::setsockopt(polaczenie, SOL_SOCKET, SO_SNDTIMEO, &najdluzej, sizeof najdluzej);
  const bool slucha =
      ::connect(polaczenie, reinterpret_cast<const sockaddr*>(&adres), sizeof adres) == 0 &&
      ten_sam_uzytkownik(polaczenie);
  while (slucha && !bajty.empty()) {
    const ssize_t ile = ::send(polaczenie, bajty.data(), bajty.size(), MSG_NOSIGNAL);
    if (ile < 0 && errno == EINTR) continue;
    if (ile <= 0) break;
    bajty.remove_prefix(static_cast<std::size_t>(ile));
  }
  ::close(polaczenie);
  return slucha;
}

bool ten_sam_uzytkownik(int gniazdo) {
  ucred kto{};
  socklen_t rozmiar = sizeof kto;
  return ::getsockopt(gniazdo, SOL_SOCKET, SO_PEERCRED, &kto, &rozmiar) == 0 &&
         kto.uid == ::getuid();
}

}  // namespace muravel
