#include "media/blad_mediow.h"

#include <fmt/format.h>

#include "wspolne/tekst.h"
#include "wspolne/teksty_bledow.h"

namespace muravel {

BladMediow BladMediow::nie_otwarto(const std::filesystem::path& plik, std::string_view powod) {
  return {Rodzaj::nie_otwarto, fmt::format(teksty_bledow::nie_otwarto, nazwa_pliku(plik), powod)};
}

BladMediow BladMediow::bez_dzwieku(const std::filesystem::path& plik) {
  return {Rodzaj::bez_dzwieku, fmt::format(teksty_bledow::bez_dzwieku, nazwa_pliku(plik))};
}

BladMediow BladMediow::nieznany_kodek(const std::filesystem::path& plik, std::string_view kodek) {
  return {Rodzaj::nieznany_kodek,
          fmt::format(teksty_bledow::nieznany_kodek, nazwa_pliku(plik), kodek)};
}

BladMediow BladMediow::brak_sciezki(std::int32_t indeks) {
  return {Rodzaj::brak_sciezki, fmt::format("ten plik nie ma ścieżki dźwiękowej {}", indeks)};
}

BladMediow BladMediow::ffmpeg(std::string_view tekst) {
  return {Rodzaj::ffmpeg, fmt::format("ffmpeg: {}", tekst)};
}

}  // namespace muravel
