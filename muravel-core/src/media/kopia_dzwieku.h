// The tracks of a recording on their way into another file, as they are. Those that nobody can
// decode have no place there.
#pragma once
#include "media/czytnik_pakietow.h"
#include "media/koder.h"

#include <filesystem>
#include <map>

namespace muravel {

class KopiaDzwieku {
 public:
  // Where the recording's sound begins, the new file does.
  KopiaDzwieku(Kontener& kontener, const std::filesystem::path& nagranie);

  // Copies what is heard before that second of the new file, and a little more.
  void kopiuj_do(double sekunda);
  void zakoncz();

 private:
  bool kopiuj_pakiet();  // false at the end

  Kontener& kontener_;
  CzytnikPakietow nagranie_;
  double poczatek_;                // seconds, by the recording's time stamps
  std::map<int, AVStream*> cele_;  // of its streams; joined ones may bring more on the way
  double skopiowane_ = 0;          // seconds
};

}  // namespace muravel
