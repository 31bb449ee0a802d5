// Why a file couldn't be exported, in words for the user.
#pragma once
#include "wspolne/blad.h"

namespace muravel {

class BladEksportu : public Blad {
 public:
  using Blad::Blad;

  static BladEksportu bez_obrazu();
  static BladEksportu zapis(const Blad& powod);
};

}  // namespace muravel
