/*
 * Tells from the names in an environment whether scripts drive the program, and adds entries to
 * the environment by building a new list and swapping the pointer.
 */
#include "platforma/srodowisko.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <string>
#include <vector>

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
    // Case doesn't matter, and only ASCII letters are changed: "muravel_modele=x" gives
    // MURAVEL_MODELE, which is on the list and doesn't count, while "muravel_abc=1" makes the
    // answer true.
    std::ranges::transform(nazwa, nazwa.begin(),
                           [](char z) { return z >= 'a' && z <= 'z' ? char(z - 'a' + 'A') : z; });
    if (nazwa.starts_with("MURAVEL_") && !std::ranges::count(dla_uzytkownikow, nazwa)) return true;
  }
  return false;
}

bool przebieg_probny() {
  // Worked out once, at the first call; entries added after that don't change the answer.
  static const bool wynik = przebieg_probny(environ);
  return wynik;
}

void dodaj_do_srodowiska(const char* wpis) {
  // Whoever reads an old list goes on reading it: none is ever freed.
  static auto& listy = *new std::deque<std::vector<char*>>;
  std::vector<char*>& nowa = listy.emplace_back();
  // First in the list, since getenv returns the first match.
  nowa.push_back(const_cast<char*>(wpis));  // nobody writes to it
  for (char** stary = environ; stary && *stary; ++stary) nowa.push_back(*stary);
  nowa.push_back(nullptr);
  // Published only when complete, so a reader finds either the old list or the whole new one.
  std::atomic_ref(environ).store(nowa.data());
}

}  // namespace muravel
