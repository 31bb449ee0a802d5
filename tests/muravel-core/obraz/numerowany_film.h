// A film whose pictures tell their number.
#pragma once
#include <filesystem>

#include "muravel-core/media/polecenia.h"

namespace muravel {

// Eight seconds at 25 frames a second, a keyframe every four. A frame is grey: as many steps of 1
// as its number, beginning with 20.
inline void numerowany_film(const std::filesystem::path& film) {
  ffmpeg(
      "-f lavfi -i \"color=s=96x64:r=25:d=8,format=gray,geq=lum='20+N'\" -f lavfi -i sine=d=8 "
      "-pix_fmt bgr24 -c:v libx264rgb -preset ultrafast -qp 0 -g 100 -c:a pcm_s16le",
      film);
}

// Of a picture's pixels, as the screen takes them.
template <class Bajty>
int numer_klatki(const Bajty& bajty, int szerokosc, int wysokosc) {
  return bajty[4 * (szerokosc * wysokosc / 2 + 5)] - 20;
}

}  // namespace muravel
