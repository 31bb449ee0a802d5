#include "media/dekoder_strumienia.h"

#include <algorithm>
#include <limits>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Pictures are worth the threads' waiting for each other; the small packets of sound aren't.
int watkow(const AVStream& strumien) {
  return strumien.codecpar->codec_type == AVMEDIA_TYPE_VIDEO ? 0 : 1;
}

// Decoders have many words for bytes that make no sense. What follows may be sound again.
bool uszkodzenie(int kod) {
  return kod < 0 && kod != AVERROR(EAGAIN) && kod != AVERROR_EOF && kod != AVERROR(ENOMEM);
}

}  // namespace

DekoderStrumienia::DekoderStrumienia(Wlasny<AVFormatContext> wejscie, int indeks)
    : pakiety_(std::move(wejscie)),
      indeks_(indeks),
      kodek_(otworz_dekoder(strumien(), watkow(strumien()))),
      klatka_(av_frame_alloc()) {
  const AVFormatContext& plik = pakiety_.plik();
  for (unsigned i = 0; i < plik.nb_streams; ++i) {
    if (static_cast<int>(i) != indeks) plik.streams[i]->discard = AVDISCARD_ALL;
  }
}

AVFrame* DekoderStrumienia::dalej() {
  for (;;) {
    const int kod = avcodec_receive_frame(kodek_.get(), klatka_.get());
    if (kod == AVERROR(EAGAIN)) {
      podaj_pakiet();
    } else if (uszkodzenie(kod)) {
      sa_uszkodzenia_ = true;
    } else if (kod == AVERROR_EOF) {
      if ((sa_uszkodzenia_ || pakiety_.uszkodzony()) && !sa_klatki_)
        throw BladFfmpeg(AVERROR_INVALIDDATA);
      return nullptr;
    } else {
      sprawdz(kod);
      sa_klatki_ = true;
      uzupelnij_czas();
      return klatka_.get();
    }
  }
}

// The last pictures of some files come without a time: each follows the one before as that one did.
void DekoderStrumienia::uzupelnij_czas() {
  std::int64_t& czas = klatka_->best_effort_timestamp;
  if (czas == AV_NOPTS_VALUE && ostatni_) czas = *ostatni_ + odstep_;
  if (czas == AV_NOPTS_VALUE) return;
  if (ostatni_) odstep_ = std::max<std::int64_t>(czas - *ostatni_, 0);
  ostatni_ = czas;
}

void DekoderStrumienia::podaj_pakiet() {
  const AVPacket* pakiet = pakiety_.dalej();
  while (pakiet && pakiet->stream_index != indeks_) pakiet = pakiety_.dalej();
  const int kod = avcodec_send_packet(kodek_.get(), pakiet);
  if (uszkodzenie(kod)) {
    sa_uszkodzenia_ = true;
  } else {
    sprawdz(kod);
  }
}

double DekoderStrumienia::poczatek() const {
  const std::int64_t start = wejscie().start_time;
  return start == AV_NOPTS_VALUE ? 0 : static_cast<double>(start) / AV_TIME_BASE;
}

double DekoderStrumienia::czas(const AVFrame& klatka) const {
  const std::int64_t znacznik = klatka.best_effort_timestamp;
  if (znacznik == AV_NOPTS_VALUE && po_skoku_) return std::numeric_limits<double>::infinity();
  return (znacznik == AV_NOPTS_VALUE ? 0 : znacznik) * av_q2d(strumien().time_base) - poczatek();
}

std::int64_t DekoderStrumienia::znacznik(double sekunda) const {
  return nasycona<std::int64_t>((sekunda + poczatek()) / av_q2d(strumien().time_base));
}

bool DekoderStrumienia::skocz(double sekunda) {
  avcodec_flush_buffers(kodek_.get());
  ostatni_.reset();
  po_skoku_ = true;
  return pakiety_.skocz(indeks_, znacznik(sekunda));
}

std::optional<bool> DekoderStrumienia::skok_omija(double od, double sekunda) const {
  AVStream* const strumien = wejscie().streams[indeks_];
  const auto* przed =
      avformat_index_get_entry_from_timestamp(strumien, znacznik(sekunda), AVSEEK_FLAG_BACKWARD);
  // Some indexes grow while the file is read: only one that goes on after that time is sure.
  const bool pewny = avformat_index_get_entry_from_timestamp(strumien, znacznik(sekunda), 0);
  if (!przed || !pewny) return std::nullopt;
  return przed->timestamp > znacznik(od);
}

}  // namespace muravel
