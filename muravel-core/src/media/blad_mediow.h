// What went wrong with a recording.
#pragma once
#include "wspolne/blad.h"

#include <cstdint>
#include <filesystem>
#include <string_view>

namespace muravel {

class BladMediow : public Blad {
 public:
  enum class Rodzaj { nie_otwarto, bez_dzwieku, nieznany_kodek, brak_sciezki, ffmpeg };

  static BladMediow nie_otwarto(const std::filesystem::path& plik, std::string_view powod);
  static BladMediow bez_dzwieku(const std::filesystem::path& plik);
  static BladMediow nieznany_kodek(const std::filesystem::path& plik, std::string_view kodek);
  static BladMediow brak_sciezki(std::int32_t indeks);
  static BladMediow ffmpeg(std::string_view tekst);

  Rodzaj rodzaj() const { return rodzaj_; }

 private:
  BladMediow(Rodzaj rodzaj, std::string tekst) : Blad(std::move(tekst)), rodzaj_(rodzaj) {}
  Rodzaj rodzaj_;
};

}  // namespace muravel
