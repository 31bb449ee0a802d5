// The tracks of a recording on their way into another file, as they are.
#pragma once
#include "media/koder.h"

#include <filesystem>
#include <vector>

namespace muravel {

class KopiaDzwieku {
 public:
  // What is heard at `poczatek` (seconds of the recording) begins the new file.
  KopiaDzwieku(Kontener& kontener, const std::filesystem::path& nagranie, double poczatek);

  // Copies what is heard before that second of the new file, and a little more.
  void kopiuj_do(double sekunda);
  void zakoncz();

 private:
  bool kopiuj_pakiet();  // false at the end

  Kontener& kontener_;
  Wlasny<AVFormatContext> nagranie_;
  double poczatek_;
  std::vector<AVStream*> cele_;  // of each stream in the recording; none of those left out
  Wlasny<AVPacket> pakiet_;
  double skopiowane_ = 0;  // seconds
};

}  // namespace muravel
