#include "media/kopia_dzwieku.h"

#include <cmath>
#include <limits>

namespace muravel {

KopiaDzwieku::KopiaDzwieku(Kontener& kontener, const std::filesystem::path& nagranie,
                           double poczatek)
    : kontener_(kontener),
      nagranie_(poznaj_plik(nagranie)),
      poczatek_(poczatek),
      cele_(nagranie_->nb_streams),
      pakiet_(av_packet_alloc()) {
  if (nagranie_->start_time != AV_NOPTS_VALUE)
    poczatek_ += static_cast<double>(nagranie_->start_time) / AV_TIME_BASE;
  for (unsigned i = 0; i < nagranie_->nb_streams; ++i) {
    AVStream& strumien = *nagranie_->streams[i];
    if (strumien.codecpar->codec_type == AVMEDIA_TYPE_AUDIO)
      cele_[i] = &kontener.dodaj_strumien(strumien);
    else
      strumien.discard = AVDISCARD_ALL;
  }
}

void KopiaDzwieku::kopiuj_do(double sekunda) {
  while (skopiowane_ < sekunda && kopiuj_pakiet()) {
  }
}

void KopiaDzwieku::zakoncz() { kopiuj_do(std::numeric_limits<double>::infinity()); }

bool KopiaDzwieku::kopiuj_pakiet() {
  kontener_.przerwanie().sprawdz();
  const int kod = av_read_frame(nagranie_.get(), pakiet_.get());
  if (kod == AVERROR_EOF) return false;
  sprawdz(kod);
  AVStream* const cel = cele_[pakiet_->stream_index];
  if (!cel || pakiet_->dts == AV_NOPTS_VALUE) {
    av_packet_unref(pakiet_.get());
    return true;
  }
  const AVRational podstawa = nagranie_->streams[pakiet_->stream_index]->time_base;
  const std::int64_t przesuniecie = std::llround(poczatek_ / av_q2d(podstawa));
  pakiet_->dts -= przesuniecie;
  if (pakiet_->pts != AV_NOPTS_VALUE) pakiet_->pts -= przesuniecie;
  skopiowane_ = static_cast<double>(pakiet_->dts) * av_q2d(podstawa);
  av_packet_rescale_ts(pakiet_.get(), podstawa, cel->time_base);
  pakiet_->stream_index = cel->index;
  pakiet_->pos = -1;
  kontener_.dodaj(*pakiet_);
  return true;
}

}  // namespace muravel
