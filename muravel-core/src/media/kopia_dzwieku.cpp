/*
 * Moves the audio packets of a recording into another container without decoding them. The
 * constructor picks the streams and finds where their sound begins; each packet is then shifted by
 * that start, rescaled to its new stream's time base and handed on. skopiowane_ follows the
 * decoding times and tells the loop when to stop.
 */
#include "media/kopia_dzwieku.h"

#include <cmath>
#include <limits>

#include "media/dekoder_dzwieku.h"

namespace muravel {

KopiaDzwieku::KopiaDzwieku(Kontener& kontener, const std::filesystem::path& nagranie)
    : kontener_(kontener),
      nagranie_(poznaj_plik(nagranie)),
      poczatek_(DekoderDzwieku(nagranie).poczatek()) {
  const AVFormatContext& plik = nagranie_.plik();
  if (plik.start_time != AV_NOPTS_VALUE)
    poczatek_ += static_cast<double>(plik.start_time) / AV_TIME_BASE;
  for (AVStream* const strumien : std::span(plik.streams, plik.nb_streams)) {
    if (strumien->codecpar->codec_type == AVMEDIA_TYPE_AUDIO && da_sie_dekodowac(*strumien))
      cele_[strumien->index] = &kontener.dodaj_strumien(*strumien);
    else
      strumien->discard = AVDISCARD_ALL;
  }
}

void KopiaDzwieku::kopiuj_do(double sekunda) {
  while (skopiowane_ < sekunda && kopiuj_pakiet()) {
  }
}

void KopiaDzwieku::zakoncz() { kopiuj_do(std::numeric_limits<double>::infinity()); }

bool KopiaDzwieku::kopiuj_pakiet() {
  kontener_.przerwanie().sprawdz();
  AVPacket* const pakiet = nagranie_.dalej();
  if (!pakiet) return false;
  const auto cel = cele_.find(pakiet->stream_index);
  // Skipped packets still return true, or the copy would end at the first one.
  if (cel == cele_.end() || pakiet->dts == AV_NOPTS_VALUE) return true;
  const AVRational podstawa = nagranie_.plik().streams[pakiet->stream_index]->time_base;
  // The start in ticks of this stream: 0.5 s at 1/48000 is 24000, taken off both stamps.
  const std::int64_t przesuniecie = std::llround(poczatek_ / av_q2d(podstawa));
  pakiet->dts -= przesuniecie;
  if (pakiet->pts != AV_NOPTS_VALUE) pakiet->pts -= przesuniecie;
  // Has to come before the rescaling, while dts still counts in podstawa.
  skopiowane_ = static_cast<double>(pakiet->dts) * av_q2d(podstawa);
  av_packet_rescale_ts(pakiet, podstawa, cel->second->time_base);
  pakiet->stream_index = cel->second->index;
  pakiet->pos = -1;
  kontener_.dodaj(*pakiet);
  return true;
}

}  // namespace muravel
