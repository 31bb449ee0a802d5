#include "platforma/foldery.h"

#include <cstdlib>

namespace muravel {
namespace {

namespace fs = std::filesystem;

// The first of the two variables that is set, else the folder below the user's home.
fs::path folder(const char* zmienna, const char* zmienna_xdg, const char* w_domu) {
  for (const char* nazwa : {zmienna, zmienna_xdg})
    if (const char* sciezka = std::getenv(nazwa); sciezka && *sciezka) return sciezka;
  const char* dom = std::getenv("HOME");
  return fs::path(dom ? dom : ".") / w_domu;
}

}  // namespace

// Read once: another thread may have changed the environment by the next call.
fs::path folder_danych() {
  static const auto& wynik = *new fs::path(folder("APPDATA", "XDG_DATA_HOME", ".local/share"));
  return wynik;
}

fs::path folder_podreczny() {
  static const auto& wynik = *new fs::path(folder("LOCALAPPDATA", "XDG_CACHE_HOME", ".cache"));
  return wynik;
}

fs::path folder_programu() {
  std::error_code kod;
  return fs::read_symlink("/proc/self/exe", kod).parent_path();
}

}  // namespace muravel
