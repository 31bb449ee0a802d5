// The packets of a file, one after another, for every decoder. Damaged places are passed over, as
// players do.
#pragma once
#include "media/ffmpeg.h"

namespace muravel {

class CzytnikPakietow {
 public:
  explicit CzytnikPakietow(Wlasny<AVFormatContext> plik) : plik_(std::move(plik)) {}

  AVFormatContext& plik() const { return *plik_; }

  // Valid until the next call; none at the end, or where too much is damaged. Throws BladFfmpeg
  // when the file can't be read any more: a disk that went away looks like the end, too.
  AVPacket* dalej();
  // Goes on from about the last place before that time stamp of the stream's. False when the file
  // can't do that.
  bool skocz(int strumien, std::int64_t znacznik);

  bool uszkodzony() const { return uszkodzony_; }
  bool do_konca() const { return koniec_ && !porzucony_; }  // the end was reached

 private:
  Wlasny<AVFormatContext> plik_;
  Wlasny<AVPacket> pakiet_{av_packet_alloc()};
  bool uszkodzony_ = false, koniec_ = false, porzucony_ = false;
};

}  // namespace muravel
