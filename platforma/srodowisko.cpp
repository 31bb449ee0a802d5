#include "platforma/srodowisko.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <string>

namespace muravel {
namespace {

constexpr std::string_view dla_uzytkownikow[] = {
    "MURAVEL_MODELE",  "MURAVEL_PARAKEET", "MURAVEL_LIBMPV",       "MURAVEL_PROJEKTY",
    "MURAVEL_WHISPER", "MURAVEL_ORT",      "MURAVEL_WYSYLKA_ADRES"};

}  // namespace

bool przebieg_probny(const char* const* srodowisko) {
  for (; srodowisko && *srodowisko; ++srodowisko) {
    const std::string_view wpis = *srodowisko;
    const std::size_t koniec = wpis.find('=');
    if (koniec == std::string_view::npos) continue;
    std::string nazwa(wpis.substr(0, koniec));
    std::ranges::transform(nazwa, nazwa.begin(),
                           [](char z) { return z >= 'a' && z <= 'z' ? char(z - 'a' + 'A') : z; });
    if (nazwa.starts_with("MURAVEL_") && !std::ranges::count(dla_uzytkownikow, nazwa)) return true;
  }
  return false;
}

bool przebieg_probny() {
  static const bool wynik = przebieg_probny(environ);
  return wynik;
}

// Whoever reads the old list goes on reading it: neither list is ever freed.
void dodaj_do_srodowiska(const char* wpis) {
  std::size_t ile = 0;
  while (environ && environ[ile]) ++ile;
  char** const nowe = new char*[ile + 2];
  nowe[0] = const_cast<char*>(wpis);  // nobody writes to it
  std::copy_n(environ, ile, nowe + 1);
  nowe[ile + 1] = nullptr;
  std::atomic_ref(environ).store(nowe);
}

}  // namespace muravel
