// What went wrong with a recording.
#pragma once
#include "wspolne/blad.h"

#include <filesystem>

namespace muravel {

// The functions only build the error; the caller has to throw it.
class BladMediow : public Blad {
 public:
  using Blad::Blad;

  // `powod` is the failure underneath, such as a BladFfmpeg that the decoder caught.
  static BladMediow nie_otwarto(const std::filesystem::path& plik, const Blad& powod);
  static BladMediow nie_doczytano(const std::filesystem::path& plik, const Blad& powod);
  static BladMediow bez_dzwieku(const std::filesystem::path& plik);
  static BladMediow nieznany_kodek(const std::filesystem::path& plik, std::string kodek);
};

}  // namespace muravel
