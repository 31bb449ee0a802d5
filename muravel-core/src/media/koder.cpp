#include "media/koder.h"

#include <fmt/format.h>

#include <system_error>
#include <thread>

namespace muravel {

void Kontener::Zamykacz::operator()(AVFormatContext* wyjscie) const {
  avio_closep(&wyjscie->pb);
  avformat_free_context(wyjscie);
}

Kontener::Kontener(const std::filesystem::path& cel, const char* format, Przerwanie przerwanie)
    : przerwanie_(std::move(przerwanie)), tresc_(cel) {
  AVFormatContext* wyjscie = nullptr;
  sprawdz(avformat_alloc_output_context2(&wyjscie, nullptr, format, nullptr));
  wyjscie_.reset(wyjscie);
  sprawdz(avio_open(&wyjscie->pb, adres_pliku(tresc_.sciezka()).c_str(), AVIO_FLAG_WRITE));
}

AVStream& Kontener::nowy_strumien() {
  AVStream* strumien = avformat_new_stream(wyjscie_.get(), nullptr);
  if (!strumien) throw BladFfmpeg(AVERROR(ENOMEM));
  return *strumien;
}

AVStream& Kontener::dodaj_strumien(const AVCodecContext& kodek) {
  AVStream& strumien = nowy_strumien();
  strumien.time_base = kodek.time_base;
  strumien.sample_aspect_ratio = kodek.sample_aspect_ratio;
  strumien.avg_frame_rate = kodek.framerate;  // tells how long the last picture lasts
  sprawdz(avcodec_parameters_from_context(strumien.codecpar, &kodek));
  return strumien;
}

AVStream& Kontener::dodaj_strumien(const AVStream& kopiowany) {
  AVStream& strumien = nowy_strumien();
  strumien.time_base = kopiowany.time_base;
  sprawdz(avcodec_parameters_copy(strumien.codecpar, kopiowany.codecpar));
  strumien.codecpar->codec_tag = 0;  // other containers have other tags
  return strumien;
}

void Kontener::zapisz_naglowek() { sprawdz(avformat_write_header(wyjscie_.get(), nullptr)); }

void Kontener::dodaj(AVPacket& pakiet) {
  sprawdz(av_interleaved_write_frame(wyjscie_.get(), &pakiet));
}

void Kontener::zakoncz() {
  sprawdz(av_write_trailer(wyjscie_.get()));
  sprawdz(avio_closep(&wyjscie_->pb));
  // Gigabytes take their time to reach the disk, and the user may still change their mind.
  Plik::do_odczytu(tresc_.sciezka()).utrwal();
  przerwanie_.sprawdz();
  tresc_.podmien();
}

Wlasny<AVCodecContext> nowy_koder(const char* nazwa, const Kontener& kontener) {
  const AVCodec* koder = avcodec_find_encoder_by_name(nazwa);
  if (!koder) throw BladFfmpeg(fmt::format("encoder {} missing", nazwa));
  Wlasny<AVCodecContext> kodek(avcodec_alloc_context3(koder));
  if (kontener.wspolne_naglowki()) kodek->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
  kodek->thread_count = 0;  // as many as there are cores
  return kodek;
}

Koder::Koder(Kontener& kontener, Wlasny<AVCodecContext> otwarty)
    : kontener_(kontener),
      kodek_(std::move(otwarty)),
      strumien_(kontener.dodaj_strumien(*kodek_)),
      pakiet_(av_packet_alloc()) {}

Koder::~Koder() {
  // An encoder first finishes the pictures that it has begun. In 4K that takes seconds, and whoever
  // cancelled an export doesn't wait for them.
  try {
    std::thread([kodek = std::move(kodek_)] {}).detach();
  } catch (const std::system_error&) {
    // There is no thread to be had, so it was closed here.
  }
}

void Koder::wyslij(const AVFrame* klatka) {
  sprawdz(avcodec_send_frame(kodek_.get(), klatka));
  for (;;) {
    kontener_.przerwanie().sprawdz();
    const int kod = avcodec_receive_packet(kodek_.get(), pakiet_.get());
    if (kod == AVERROR(EAGAIN) || kod == AVERROR_EOF) return;
    sprawdz(kod);
    pakiet_->stream_index = strumien_.index;
    av_packet_rescale_ts(pakiet_.get(), kodek_->time_base, strumien_.time_base);
    kontener_.dodaj(*pakiet_);
  }
}

}  // namespace muravel
