#include "platforma/kosz.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <ctime>
#include <optional>

#include <fmt/chrono.h>

#include "platforma/pliki.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// What a file or folder can move through in one step: one mount, which can show but a part of a
// drive. Nothing: there is no such file.
std::optional<std::uint64_t> montowanie(const fs::path& sciezka) {
  struct statx stan;
  if (::statx(AT_FDCWD, sciezka.c_str(), AT_SYMLINK_NOFOLLOW, STATX_MNT_ID, &stan) != 0)
    return std::nullopt;
  return stan.stx_mask & STATX_MNT_ID ? stan.stx_mnt_id
                                      : makedev(stan.stx_dev_major, stan.stx_dev_minor);
}

struct Kosz {
  fs::path folder;
  fs::path korzen;  // what paths in it begin from; empty: they are whole
};

// A folder of the user's own; made when it is missing. One that only has no room now isn't missing.
bool wlasny(const fs::path& folder) {
  if (::mkdir(folder.c_str(), 0700) != 0 && (errno == ENOSPC || errno == EDQUOT || errno == EIO))
    throw BladSystemu(errno);
  struct stat s;
  return ::lstat(folder.c_str(), &s) == 0 && S_ISDIR(s.st_mode) && s.st_uid == ::getuid();
}

std::optional<Kosz> kosz_domowy(std::uint64_t dysk) {
  const char* dane = std::getenv("XDG_DATA_HOME");
  const char* dom = std::getenv("HOME");
  if (!(dane && *dane == '/') && !(dom && *dom == '/')) return std::nullopt;
  const fs::path folder = dane && *dane == '/' ? fs::path(dane) : fs::path(dom) / ".local/share";
  try {
    utworz_katalogi(folder);
  } catch (const BladSystemu&) {
    return std::nullopt;
  }
  std::error_code kod;
  const fs::path prawdziwy = fs::canonical(folder, kod);
  if (kod || montowanie(prawdziwy) != dysk || !wlasny(prawdziwy / "Trash")) return std::nullopt;
  return Kosz{prawdziwy / "Trash", {}};
}

// At the top of another drive: one that all users share, or the user's own.
std::optional<Kosz> kosz_dysku(const fs::path& co, std::uint64_t dysk) {
  fs::path korzen = co.parent_path();
  while (korzen.has_relative_path() && montowanie(korzen.parent_path()) == dysk)
    korzen = korzen.parent_path();
  struct stat wspolny;
  const std::string kto = std::to_string(::getuid());
  if (::lstat((korzen / ".Trash").c_str(), &wspolny) == 0 && S_ISDIR(wspolny.st_mode) &&
      wspolny.st_mode & S_ISVTX && wlasny(korzen / ".Trash" / kto))
    return Kosz{korzen / ".Trash" / kto, korzen};
  if (wlasny(korzen / (".Trash-" + kto))) return Kosz{korzen / (".Trash-" + kto), korzen};
  return std::nullopt;
}

// Where it came from. The name in the trash is ours once this file exists.
std::string zajmij_nazwe(const Kosz& kosz, const fs::path& co) {
  const fs::path skad = kosz.korzen.empty() ? co : co.lexically_relative(kosz.korzen);
  const std::string opis =
      fmt::format("[Trash Info]\nPath={}\nDeletionDate={:%Y-%m-%dT%H:%M:%S}\n",
                  w_adresie(skad.native(), "-./"), fmt::localtime(std::time(nullptr)));
  for (int i = 1;; ++i) {
    std::string nazwa = co.filename();
    if (i > 1) nazwa += fmt::format(".{}", i);
    if (istnieje(kosz.folder / "files" / nazwa)) continue;
    const fs::path plik = kosz.folder / "info" / (nazwa + ".trashinfo");
    const int uchwyt = ::open(plik.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (uchwyt == -1 && errno == EEXIST) continue;
    if (uchwyt == -1) throw BladSystemu(errno);
    Plik info(uchwyt);
    try {
      info.dopisz(std::as_bytes(std::span(opis)));
      info.utrwal();
      return nazwa;
    } catch (const BladSystemu&) {  // a full drive
      ::unlink(plik.c_str());
      throw;
    }
  }
}

}  // namespace

bool do_kosza(const fs::path& co) {
  std::error_code kod;
  const fs::path gdzie = fs::canonical(fs::absolute(co, kod).parent_path(), kod);
  const fs::path cale = gdzie / co.filename();
  const auto dysk = montowanie(cale);
  if (kod || !dysk || montowanie(gdzie) != dysk) return false;
  auto kosz = kosz_domowy(*dysk);
  if (!kosz) kosz = kosz_dysku(cale, *dysk);
  if (!kosz || !wlasny(kosz->folder / "files") || !wlasny(kosz->folder / "info")) return false;
  const std::string nazwa = zajmij_nazwe(*kosz, cale);
  try {
    przemianuj(cale, kosz->folder / "files" / nazwa);
  } catch (const BladSystemu& blad) {
    if (!istnieje(cale)) return true;  // only its new name may not last
    ::unlink((kosz->folder / "info" / (nazwa + ".trashinfo")).c_str());
    if (blad.kod() != EXDEV) throw;
    return false;  // one drive of several layers
  }
  return true;
}

}  // namespace muravel
