// Decoded sound in any form, turned into planar floats at one rate and channel count.
#pragma once
#include "media/ffmpeg.h"

#include <span>
#include <vector>

namespace muravel {

struct FormatDzwieku {
  int probki = AV_SAMPLE_FMT_FLTP;  // AVSampleFormat
  int czestotliwosc = 0, kanalow = 0;
  friend bool operator==(const FormatDzwieku&, const FormatDzwieku&) = default;
};

class Przelicznik {
 public:
  explicit Przelicznik(const FormatDzwieku& wyjscie) : wejscie_(wyjscie), wyjscie_(wyjscie) {}

  const FormatDzwieku& wyjscie() const { return wyjscie_; }

  // The frame's samples, a span for each channel, valid as long as the frame and until the next
  // call. Without a frame: the samples still inside, until there are none.
  std::span<std::span<const float>> przelicz(const AVFrame* klatka);

 private:
  void dopasuj(const AVFrame& klatka);
  int zamien(const AVFrame* klatka, int ramek);

  FormatDzwieku wejscie_, wyjscie_;
  Wlasny<SwrContext> swr_;  // none while frames come as they are wanted
  Wlasny<AVFrame> miejsce_;
  std::vector<std::span<const float>> blok_;
};

}  // namespace muravel
