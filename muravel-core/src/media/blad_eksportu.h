// Why a file couldn't be exported, in words for the user.
#pragma once
#include "wspolne/bledy.h"

namespace muravel {

class BladEksportu : public Blad {
 public:
  using Blad::Blad;

  static BladEksportu bez_obrazu() { return BladEksportu(bledy::bez_obrazu); }
  static BladEksportu zapis(const Blad& powod) {
    return BladEksportu(bledy::nieudany_zapis, {}, powod);
  }
};

}  // namespace muravel
