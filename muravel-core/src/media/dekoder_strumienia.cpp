#include "media/dekoder_strumienia.h"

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
    : wejscie_(std::move(wejscie)),
      indeks_(indeks),
      kodek_(otworz_dekoder(strumien(), watkow(strumien()))),
      pakiet_(av_packet_alloc()),
      klatka_(av_frame_alloc()) {
  for (unsigned i = 0; i < wejscie_->nb_streams; ++i) {
    if (static_cast<int>(i) != indeks) wejscie_->streams[i]->discard = AVDISCARD_ALL;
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
      if (sa_uszkodzenia_ && !sa_klatki_) throw BladFfmpeg(AVERROR_INVALIDDATA);
      return nullptr;
    } else {
      sprawdz(kod);
      sa_klatki_ = true;
      return klatka_.get();
    }
  }
}

void DekoderStrumienia::podaj_pakiet() {
  const bool jest = czytaj_pakiet();
  const int kod = avcodec_send_packet(kodek_.get(), jest ? pakiet_.get() : nullptr);
  av_packet_unref(pakiet_.get());
  if (uszkodzenie(kod)) {
    sa_uszkodzenia_ = true;
  } else {
    sprawdz(kod);
  }
}

// The stream's next packet; none where the file ends or can't be read any further.
bool DekoderStrumienia::czytaj_pakiet() {
  for (int bledow = 0; bledow < 1000;) {
    av_packet_unref(pakiet_.get());
    const int kod = av_read_frame(wejscie_.get(), pakiet_.get());
    if (kod == AVERROR_EOF) break;
    if (kod < 0) {
      ++bledow;
      sa_uszkodzenia_ = true;
    } else if (pakiet_->stream_index == indeks_) {
      return true;
    }
  }
  // A disk that went away looks like the end too.
  if (wejscie_->pb && wejscie_->pb->error != AVERROR_EOF) sprawdz(wejscie_->pb->error);
  return false;
}

double DekoderStrumienia::poczatek() const {
  const std::int64_t start = wejscie_->start_time;
  return start == AV_NOPTS_VALUE ? 0 : static_cast<double>(start) / AV_TIME_BASE;
}

double DekoderStrumienia::czas(const AVFrame& klatka) const {
  const std::int64_t znacznik = klatka.best_effort_timestamp;
  return (znacznik == AV_NOPTS_VALUE ? 0 : znacznik) * av_q2d(strumien().time_base) - poczatek();
}

std::int64_t DekoderStrumienia::znacznik(double sekunda) const {
  return nasycona<std::int64_t>((sekunda + poczatek()) / av_q2d(strumien().time_base));
}

bool DekoderStrumienia::skocz(double sekunda) {
  avcodec_flush_buffers(kodek_.get());
  return av_seek_frame(wejscie_.get(), indeks_, znacznik(sekunda), AVSEEK_FLAG_BACKWARD) >= 0;
}

std::optional<bool> DekoderStrumienia::skok_omija(double od, double sekunda) const {
  AVStream* const strumien = wejscie_->streams[indeks_];
  const auto* przed =
      avformat_index_get_entry_from_timestamp(strumien, znacznik(sekunda), AVSEEK_FLAG_BACKWARD);
  // Some indexes grow while the file is read: only one that goes on after that time is sure.
  const bool pewny = avformat_index_get_entry_from_timestamp(strumien, znacznik(sekunda), 0);
  if (!przed || !pewny) return std::nullopt;
  return przed->timestamp > znacznik(od);
}

}  // namespace muravel
