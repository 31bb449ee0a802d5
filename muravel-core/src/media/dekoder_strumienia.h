// One stream of a file, decoded forward. Sound and picture both come from here.
#pragma once
#include "media/czytnik_pakietow.h"

namespace muravel {

// Damaged places are passed over, as players do; a stream that is nothing but damage is an error.
// Everything here throws BladFfmpeg.
class DekoderStrumienia {
 public:
  DekoderStrumienia(Wlasny<AVFormatContext> wejscie, int indeks);

  const AVFormatContext& wejscie() const { return pakiety_.plik(); }
  const AVStream& strumien() const { return *wejscie().streams[indeks_]; }

  // The next frame, which stays until the next call; none at the end.
  AVFrame* dalej();

  // Seconds since the beginning of the file; infinite for a frame of which nobody knows: a jump led
  // to the last ones of a file that doesn't tell.
  double czas(const AVFrame& klatka) const;
  // Goes on from about the last keyframe before that time. False when the file can't do that.
  bool skocz(double sekunda);
  // Whether a jump to that time leads past `od`; nothing when the index doesn't tell.
  std::optional<bool> skok_omija(double od, double sekunda) const;

 private:
  void podaj_pakiet();
  void uzupelnij_czas();
  double poczatek() const;
  std::int64_t znacznik(double sekunda) const;

  CzytnikPakietow pakiety_;
  int indeks_;
  Wlasny<AVCodecContext> kodek_;
  Wlasny<AVFrame> klatka_;
  std::optional<std::int64_t> ostatni_;  // time stamp; none since the last jump
  std::int64_t odstep_ = 0;              // between the last two
  bool po_skoku_ = false;
  bool sa_klatki_ = false, sa_uszkodzenia_ = false;
};

}  // namespace muravel
