/*
 * Hands out packets and passes over read errors, up to 1000 in one call. Giving up ends the
 * reading too, but `porzucony_` keeps it apart from a reached end.
 */
#include "media/czytnik_pakietow.h"

namespace muravel {

AVPacket* CzytnikPakietow::dalej() {
  constexpr int najwiecej_bledow = 1000;
  for (int bledow = 0; !koniec_;) {
    av_packet_unref(pakiet_.get());
    const int kod = av_read_frame(plik_.get(), pakiet_.get());
    if (kod >= 0) return pakiet_.get();
    // Checked before the end is believed, since a failed read may be reported as AVERROR_EOF.
    if (const AVIOContext* const odczyt = plik_->pb; odczyt && odczyt->error != AVERROR_EOF)
      sprawdz(odczyt->error);
    if (kod == AVERROR_EOF) {
      koniec_ = true;
    } else {
      uszkodzony_ = true;
      koniec_ = porzucony_ = ++bledow == najwiecej_bledow;
    }
  }
  return nullptr;
}

bool CzytnikPakietow::skocz(int strumien, std::int64_t znacznik) {
  koniec_ = porzucony_ = false;
  return av_seek_frame(plik_.get(), strumien, znacznik, AVSEEK_FLAG_BACKWARD) >= 0;
}

}  // namespace muravel
