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

Przekazanie przekaz(const std::filesystem::path& gniazdo, std::string_view bajty) {
  using enum Przekazanie;
  sockaddr_un adres{.sun_family = AF_UNIX};
  if (gniazdo.native().size() >= sizeof adres.sun_path) return nikogo;
  std::memcpy(adres.sun_path, gniazdo.c_str(), gniazdo.native().size());

  const int polaczenie = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (polaczenie < 0) return nikogo;
  constexpr timeval najdluzej{.tv_sec = 5};  // also for connecting to a full queue
  for (const int strona : {SO_SNDTIMEO, SO_RCVTIMEO})
    ::setsockopt(polaczenie, SOL_SOCKET, strona, &najdluzej, sizeof najdluzej);
  const Przekazanie wynik = [&] {
    const auto po_bledzie = [] { return errno == EAGAIN ? bez_odpowiedzi : nikogo; };
    if (::connect(polaczenie, reinterpret_cast<const sockaddr*>(&adres), sizeof adres) < 0)
      return po_bledzie();
    if (!ten_sam_uzytkownik(polaczenie)) return nikogo;
    while (!bajty.empty()) {
      const ssize_t ile = ::send(polaczenie, bajty.data(), bajty.size(), MSG_NOSIGNAL);
      if (ile < 0 && errno == EINTR) continue;
      if (ile <= 0) return po_bledzie();
      bajty.remove_prefix(static_cast<std::size_t>(ile));
    }
    ::shutdown(polaczenie, SHUT_WR);
    // A process that ends before it has read them leaves an error instead.
    char nic = 0;
    return ::recv(polaczenie, &nic, 1, 0) < 0 ? po_bledzie() : odebrane;
  }();
  ::close(polaczenie);
  return wynik;
}

bool ten_sam_uzytkownik(int gniazdo) {
  ucred kto{};
  socklen_t rozmiar = sizeof kto;
  return ::getsockopt(gniazdo, SOL_SOCKET, SO_PEERCRED, &kto, &rozmiar) == 0 &&
         kto.uid == ::getuid();
}

}  // namespace muravel
