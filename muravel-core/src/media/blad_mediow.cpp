/*
 * Pairs messages from `bledy` with the details that go with them, first what `nazwa_pliku` makes
 * of the path. `nie_otwarto` and `nie_doczytano` also pass on the error underneath as their cause;
 * the other two have none.
 */
#include "media/blad_mediow.h"

#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {

BladMediow BladMediow::nie_otwarto(const std::filesystem::path& plik, const Blad& powod) {
  return BladMediow(bledy::nie_otwarto, {nazwa_pliku(plik)}, powod);
}

BladMediow BladMediow::nie_doczytano(const std::filesystem::path& plik, const Blad& powod) {
  return BladMediow(bledy::nie_doczytano, {nazwa_pliku(plik)}, powod);
}

BladMediow BladMediow::bez_dzwieku(const std::filesystem::path& plik) {
  return BladMediow(bledy::bez_dzwieku, {nazwa_pliku(plik)});
}

BladMediow BladMediow::nieznany_kodek(const std::filesystem::path& plik, std::string kodek) {
  return BladMediow(bledy::nieznany_kodek, {nazwa_pliku(plik), std::move(kodek)});
}

}  // namespace muravel
