// Sound on its way into a file, read from its source as the encoder takes it.
#pragma once
#include "audio/dzwiek.h"
#include "media/koder.h"

namespace muravel {

struct KodekDzwieku {
  const char* nazwa;
  AVSampleFormat probki;          // planar floats, or interleaved 32-bit integers
  std::int64_t przeplywnosc = 0;  // bits per second; 0 where the codec decides
};

class KoderDzwieku {
 public:
  KoderDzwieku(Kontener& kontener, ZrodloDzwieku& dzwiek, const KodekDzwieku& kodek);

  // Encodes what is heard before that second, and a little more.
  void koduj_do(double sekunda);
  void zakoncz();

 private:
  void wypelnij_ramke();

  ZrodloDzwieku& dzwiek_;
  Koder koder_;
  Wlasny<AVFrame> ramka_;
  std::int64_t zakodowane_ = 0;  // frames of the sound
};

}  // namespace muravel
