/*
 * Lets one process hold a lock file and carries bytes to it from others through a Unix socket.
 * folder_okna looks for the socket's folder in the session's variable, then in a link that
 * zapamietaj_folder_okna leaves in the user's data, then in the usual runtime folder, and falls
 * back on the cache. przekaz connects, checks who is at the other end before it sends anything,
 * and then waits for the connection to close.
 */
#include "platforma/instancja.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>

#include <fmt/format.h>

#include "platforma/blokada.h"
#include "platforma/foldery.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

fs::path slad_okna() { return folder_danych() / "Muravel" / "okno"; }

}  // namespace

bool zajmij_do_konca_procesu(const std::filesystem::path& plik) {
  // Never destroyed, so the lock outlasts the static destructors. A later call puts its own result
  // in place of the lock held so far.
  static auto& zajeta = *new std::optional<Blokada>;
  zajeta = Blokada::zajmij(plik);
  return zajeta.has_value();
}

fs::path folder_okna() {
  std::error_code kod;
  // A variable that is set decides alone: if its folder is gone, the cache is taken and the link
  // isn't read.
  if (const char* sesja = std::getenv("XDG_RUNTIME_DIR"); sesja && *sesja)
    return (fs::is_directory(sesja, kod) ? sesja : folder_podreczny()) / "Muravel";
  const fs::path zapamietany = fs::read_symlink(slad_okna(), kod);
  // The link may be stale or missing, so a candidate counts only if it is now a folder that this
  // user owns.
  for (const fs::path& folder :
       {zapamietany, fs::path(fmt::format("/run/user/{}/Muravel", ::getuid()))})
    if (struct stat opis; !folder.empty() && ::stat(folder.c_str(), &opis) == 0 &&
                          S_ISDIR(opis.st_mode) && opis.st_uid == ::getuid())
      return folder;
  return folder_podreczny() / "Muravel";
}

void zapamietaj_folder_okna(const fs::path& folder) {
  std::error_code kod;
  if (fs::read_symlink(slad_okna(), kod) == folder) return;
  fs::create_directories(slad_okna().parent_path(), kod);
  // A link can't be made over an existing one, so the old one goes first.
  fs::remove(slad_okna(), kod);
  fs::create_directory_symlink(folder, slad_okna(), kod);
}

Przekazanie przekaz(const std::filesystem::path& gniazdo, std::string_view bajty) {
  using enum Przekazanie;
  sockaddr_un adres{.sun_family = AF_UNIX};
  // The path needs room for a closing zero, which the initialiser has already put there: 108 bytes
  // take a path of at most 107.
  if (gniazdo.native().size() >= sizeof adres.sun_path) return nikogo;
  std::memcpy(adres.sun_path, gniazdo.c_str(), gniazdo.native().size());

  const int polaczenie = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (polaczenie < 0) return nikogo;
  constexpr timeval najdluzej{.tv_sec = 5};  // also for connecting to a full queue
  for (const int strona : {SO_SNDTIMEO, SO_RCVTIMEO})
    ::setsockopt(polaczenie, SOL_SOCKET, strona, &najdluzej, sizeof najdluzej);
  const Przekazanie wynik = [&] {
    // A time limit that runs out shows as EAGAIN. Other errors, such as a refused connection, mean
    // that nobody is there.
    const auto po_bledzie = [] { return errno == EAGAIN ? bez_odpowiedzi : nikogo; };
    if (::connect(polaczenie, reinterpret_cast<const sockaddr*>(&adres), sizeof adres) < 0)
      return po_bledzie();
    if (!ten_sam_uzytkownik(polaczenie)) return nikogo;
    while (!bajty.empty()) {
      // Without MSG_NOSIGNAL, a receiver that has gone would end this process with SIGPIPE.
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
