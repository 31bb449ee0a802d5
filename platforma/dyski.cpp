/*
 * Answers questions about the drive under a path by asking the kernel anew on each call. Free
 * space comes from statvfs, sameness from the device numbers of stat, and the kind from the file
 * system's magic number and then from sysfs. A failed query isn't reported as an error: it becomes
 * 0 bytes, different drives or an ordinary drive.
 */
#include "platforma/dyski.h"

#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>

#include <algorithm>
#include <fstream>

#include <fmt/format.h>

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t sieciowe[] = {NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC, CIFS_SUPER_MAGIC,
                                      SMB2_SUPER_MAGIC, AFS_SUPER_MAGIC, AFS_FS_MAGIC,
                                      CODA_SUPER_MAGIC, V9FS_MAGIC,      CEPH_SUPER_MAGIC};

// A partition's own folder has no such file: its disk's folder, around it, does.
bool jest_wymienny(dev_t urzadzenie) {
  const fs::path katalog =
      fmt::format("/sys/dev/block/{}:{}", major(urzadzenie), minor(urzadzenie));
  // The system follows the link before it applies "..": 8:1 leads to the folder of sda1, whose
  // parent is that of sda.
  for (const char* plik : {"removable", "../removable"}) {
    int wymienny = 0;
    if (std::ifstream(katalog / plik) >> wymienny) return wymienny == 1;
  }
  return false;
}

}  // namespace

std::uint64_t wolne_miejsce(const fs::path& sciezka) {
  std::error_code kod;
  fs::path istniejaca = fs::absolute(sciezka, kod);
  // A path that isn't made yet can't be asked about: with only /a there, /a/b/c climbs to /a. The
  // root has no relative part, which ends the loop.
  while (!fs::exists(istniejaca, kod) && istniejaca.has_relative_path())
    istniejaca = istniejaca.parent_path();
  struct statvfs stan;
  if (::statvfs(istniejaca.c_str(), &stan) != 0) return 0;
  // f_bavail leaves out the blocks kept for root, and counts in units of f_frsize.
  return std::uint64_t{stan.f_bavail} * stan.f_frsize;
}

bool na_jednym_dysku(const fs::path& a, const fs::path& b) {
  struct stat stan_a, stan_b;
  return ::stat(a.c_str(), &stan_a) == 0 && ::stat(b.c_str(), &stan_b) == 0 &&
         stan_a.st_dev == stan_b.st_dev;
}

RodzajDysku rodzaj_dysku(const fs::path& sciezka) {
  struct statfs system_plikow;
  if (::statfs(sciezka.c_str(), &system_plikow) == 0 &&
      std::ranges::count(sieciowe, static_cast<std::uint32_t>(system_plikow.f_type)) > 0)
    return RodzajDysku::sieciowy;
  struct stat stan;
  if (::stat(sciezka.c_str(), &stan) == 0 && jest_wymienny(stan.st_dev))
    return RodzajDysku::wymienny;
  return RodzajDysku::zwykly;
}

}  // namespace muravel
